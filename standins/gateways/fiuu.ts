import { createHmac } from 'node:crypto';
import { asObject, asText } from '../http';
import type { Payment } from './ledger';
import { findMerchant } from './merchants';
import { type GatewayRoute, pictureAddress } from './route';

const gateway = 'Fiuu';
const STATUS_CODES = { open: '11', paid: '00', refused: '99', expired: '99', cancelled: '99' };

const refusal = (errorCode: string, message: string) => ({ errorCode, message });

function describe({ reference, id, state }: Payment) {
  return { referenceId: reference, molTransactionId: id, channelId: '24', statusCode: STATUS_CODES[state] };
}

export const fiuu: GatewayRoute = (call, scene) => {
  const script = /^\/RMS\/API\/MOLOPA\/(precreate|inquiry|refund)\.php$/.exec(call.path)?.[1];
  if (!script) return undefined;
  const { signature, ...form } = asObject(call.body);
  const merchant = findMerchant(scene.store, { client_id: asText(form.applicationCode) });
  const signer = createHmac('sha256', merchant?.secret_key ?? '');
  for (const name of Object.keys(form).sort()) signer.update(asText(form[name]));
  if (!merchant || signer.digest('hex') !== signature) return refusal('40103', 'Invalid signature');

  const { ledger } = scene;
  const key = {
    gateway,
    merchant: merchant.id,
    reference: asText(form.paymentReferenceId ?? form.referenceId),
  } as const;
  if (script === 'inquiry') {
    const payment = ledger.find(key);
    return payment ? describe(payment) : refusal('40400', 'No such payment');
  }
  if (!/^\d+\.\d\d$/.test(asText(form.amount))) return refusal('40005', 'Invalid amount');
  const amount = Number(asText(form.amount).replace('.', ''));
  if (script === 'refund') {
    const objection = ledger.refund(ledger.find(key), amount);
    return objection ? refusal('40110', objection) : { statusCode: '00' };
  }
  if (form.storeId !== merchant.store_id) return refusal('40104', 'Unknown store');
  const payment = ledger.open({ ...key, amount, currency: asText(form.currencyCode) }, Number(form.validityDuration));
  if (!payment) return refusal('40009', 'Duplicate reference id');
  // "00" here only says that the code was made.
  return { ...describe(payment), statusCode: '00', imageUrl: pictureAddress(scene, payment.id) };
};
