import type { PaymentMethodV2 } from '@/core/database';
import type { IconName } from '@/resources/icons';
import type { Translate } from '@/resources/texts';

/** Stands for payment from the member's balance: credit, or cashback that covers the bill. No outlet method has it. */
export const MEMBER_CREDIT_PAYMENT_METHOD_ID = -98;

/** A method's `quarnFuncId`. The back office has further kinds, on which nothing here depends. */
export const METHOD_KIND = { cash: 1, card: 2, gateway: 3, voucher: 4 } as const;

/** What staff choose a method by: the record without its credentials. */
export type PaymentMethod = Pick<
  PaymentMethodV2,
  'quarnSubFuncId' | 'quarnFuncId' | 'titleName' | 'hasChange' | 'coverPrice' | 'currencySupported'
>;

const paymentMethodIcons: Record<number, IconName> = {
  1: 'Banknote',
  2: 'CreditCard',
  3: 'Wallet',
  4: 'Ticket',
  5: 'BookOpen',
  7: 'BadgeCent',
};

export const paymentMethodIcon = (kind: number): IconName => paymentMethodIcons[kind] ?? 'Wallet';

/** Bills keep only the name of a method. */
export const isCash = (name: string) => name.trim().toLowerCase() === 'cash';

/** Cash is the one method whose name is translated. */
export const paymentTitle = (name: string, t: Translate) => (isCash(name) ? t('payment.cash') : name);

export function acceptsCurrency({ currencySupported }: PaymentMethod, currency: string): boolean {
  return currencySupported.length === 0 || currencySupported.includes(currency);
}
