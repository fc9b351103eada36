import type { DatabaseReader, PaymentMethodV2 } from '@/core/database';
import { withDevPaymentMethods } from './devPaymentMethods';

/** All that an entered payment can name, on offer or not. */
export function knownPaymentMethods(db: DatabaseReader): PaymentMethodV2[] {
  return withDevPaymentMethods(db.query('PaymentMethodV2').all());
}
