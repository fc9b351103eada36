import { randomBytes } from 'node:crypto';
import type { Records } from './records';
import type { Row, Values } from './tables';

/** The kinds of payment, by the number that terminals know them by. */
export const PAYMENT_KINDS = { Cash: 1, Card: 2, 'Online payment': 3, Voucher: 4 };

const DISCOUNT_FUNCTIONS = [24, 25];
const [AMOUNT, PERCENT] = [1, 2];
/** Title, kind and value; the value 0 is keyed in at the till. */
const DISCOUNTS = [
  ['5% Off', PERCENT, 5],
  ['10% Off', PERCENT, 10],
  ['20% Off', PERCENT, 20],
  ['50% Off', PERCENT, 50],
  ['Custom %', PERCENT, 0],
  ['2.00 Off', AMOUNT, 200],
  ['5.00 Off', AMOUNT, 500],
  ['Custom Amount', AMOUNT, 0],
] as const;

/** What the back end holds before its first company: kinds of payment, and item and bill discounts. */
export function seedCommonRows(records: Records): void {
  records.seed(
    'payment_methods',
    Object.entries(PAYMENT_KINDS).map(([name, quarnFuncId]) => ({ name, quarnFuncId, currency_supported: [] })),
  );
  records.seed(
    'sub_functions',
    DISCOUNT_FUNCTIONS.flatMap((funcId) =>
      DISCOUNTS.map(([funcTitle, feature, parameter]) => ({
        funcId,
        funcTitle,
        funcTitle_cn: funcTitle,
        feature,
        parameter,
        isActive: true,
      })),
    ),
  );
  records.add('referral_codes', { code: 'WELCOME' });
}

export function paymentMethodId(records: Records, name: keyof typeof PAYMENT_KINDS): string | undefined {
  return records.first('payment_methods', { name })?.id;
}

export function registerCompany(records: Records, userId: string, values: Values<'companies'>): Row<'companies'> {
  const company = records.add('companies', {
    short_id: randomBytes(4).toString('hex'),
    description: '',
    company_sign: '',
    currency: 'MYR',
    ...values,
  });
  records.add('user_companies', { user_id: userId, company_id: company.id, company_schema: company.company_schema });
  return company;
}

/** The least that a new company needs to sign a terminal in and take money. It has no staff and no menu yet. */
export function seedStarterRows(records: Records, outletName: string): { outletId: string; posId: string } {
  const posId = 'POS1';
  const outlet = records.add('outlets', { name: outletName });
  records.add('pos_details', { pos_id: posId, pos_title: 'Counter', tableNumber_auto: true, custDisp1: outletName });
  records.add('sales_categories', { categoryName: 'Dine In', orderType: 'dine_in', taxId_int: [] });
  records.add('refund_types', { refund_desc: 'Other' });
  records.seed('payment_options', [
    { name: 'Cash', paymentMethod_id: paymentMethodId(records, 'Cash'), hasChange: true },
    { name: 'Card', paymentMethod_id: paymentMethodId(records, 'Card'), hasChange: false },
  ]);
  return { outletId: outlet.id, posId };
}
