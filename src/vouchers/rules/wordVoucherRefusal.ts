import { hasText, type Translate } from '@/resources/texts';

/** The back end may name a reason that has no text here, or none at all. */
export function wordVoucherRefusal(reason: string, t: Translate): string {
  const key = `checkoutMembership.voucherRefused.${reason}`;
  return t(hasText(key) ? key : 'checkoutMembership.voucherRefused.unknown_type');
}
