import { generateKeyPairSync, randomBytes } from 'node:crypto';
import { paymentMethodId } from '../backend/companies';
import { Records } from '../backend/records';
import type { Store } from '../backend/store';
import type { Row } from '../backend/tables';

export type Merchant = Row<'payment_options'>;

const TITLES_BY_CURRENCY: Record<string, string[]> = {
  MYR: ['Revenue Monster', 'Fiuu DuitNow QR', 'YeahPay Card Payment'],
  SGD: ['Fiuu PayNow', 'YeahPay Card Payment', 'YeahPay PayNow QR'],
  IDR: ['Midtrans QRIS'],
};

/** Short, so that making one does not slow every test down. */
export function newKeyPair() {
  return generateKeyPairSync('rsa', {
    modulusLength: 1024,
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
    publicKeyEncoding: { type: 'spki', format: 'pem' },
  });
}

const hex = (bytes: number) => randomBytes(bytes).toString('hex');

/** Gives a company the gateway methods of a currency, with new credentials. */
export function seedGatewayMethods(records: Records, currency: string): Merchant[] {
  return (TITLES_BY_CURRENCY[currency] ?? []).map((name) => {
    const keys = name === 'Revenue Monster' ? newKeyPair() : undefined;
    return records.add('payment_options', {
      name,
      paymentMethod_id: paymentMethodId(records, 'Online payment'),
      hasChange: false,
      store_id: hex(7),
      client_id: hex(16),
      terminal_id: hex(7),
      secret_key: hex(16),
      ...(keys && { pg_private_key: keys.privateKey, pg_public_key: keys.publicKey }),
    });
  });
}

/** The gateways know the credentials that the back office holds. */
export function findMerchant(store: Store, credentials: Partial<Merchant>): Merchant | undefined {
  if (!Object.values(credentials).every(Boolean)) return undefined;
  for (const { company_schema, user_id } of new Records(store).rows('user_companies')) {
    const records = new Records(store, { schema: company_schema ?? '', userId: user_id ?? '' });
    const merchant = records.first('payment_options', credentials);
    if (merchant) return merchant;
  }
  return undefined;
}
