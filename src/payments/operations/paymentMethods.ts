import type { DatabaseReader, PaymentMethodV2 } from '@/core/database';
import { withDevPaymentMethods } from './devPaymentMethods';

/** Inactive ones too: a method may be switched off while a payment of it is entered. */
export function knownPaymentMethods(db: DatabaseReader): PaymentMethodV2[] {
  return withDevPaymentMethods(db.query('PaymentMethodV2').all());
}
