import { createVerify } from 'node:crypto';
import { FUNCTIONS } from '../backend/functions';
import type { Services } from '../backend/routes';
import { asObject, asText, type Call, isObject, type Json } from '../http';
import type { Payment } from './ledger';
import { findMerchant, type Merchant } from './merchants';
import { basicCredentials, type GatewayRoute, pictureAddress, type Scene } from './route';

const gateway = 'Revenue Monster';
const VALID_SECONDS = 600;
const ESCAPES: Record<string, string> = { '<': '\\u003c', '>': '\\u003e', '&': '\\u0026' };

const refusal = (message: string) => ({ error: { code: 'REFUSED', message } });
const tokenOf = ({ id }: Merchant) => `token-${id}`;

function canonical(value: Json | undefined): string {
  if (Array.isArray(value)) return `[${value.map(canonical).join(',')}]`;
  if (!isObject(value)) return JSON.stringify(value ?? null).replace(/[<>&]/g, (sign) => ESCAPES[sign] ?? sign);
  const names = Object.keys(value).sort();
  return `{${names.map((name) => `"${name}":${canonical(value[name])}`).join(',')}}`;
}

function isSigned({ body, path, headers }: Call, { address }: Scene, merchant: Merchant): boolean {
  const text = [
    `data=${Buffer.from(canonical(body)).toString('base64')}`,
    'method=post',
    `nonceStr=${headers['x-nonce-str']}`,
    `requestUrl=${address}${path}`,
    'signType=sha256',
    `timestamp=${headers['x-timestamp']}`,
  ].join('&');
  const [scheme, signature = ''] = headers['x-signature']?.split(' ') ?? [];
  const verifier = createVerify('RSA-SHA256').update(text);
  return scheme === 'sha256' && verifier.verify(merchant.pg_public_key ?? '', signature, 'base64');
}

/** Tells the back end how a payment has ended, where that was asked for. */
export function notify({ store, announce }: Services, { reference, id, state, notifyUrl }: Payment): void {
  if (!notifyUrl) return;
  const data = {
    order: { id: reference },
    transactionId: id,
    method: 'TNG',
    status: state === 'paid' ? 'SUCCESS' : 'FAILED',
  };
  FUNCTIONS.get(notifyUrl.split('/functions/v1/')[1] ?? '')?.({ data }, store, announce);
}

function createPayment(call: Call, scene: Scene, merchant: Merchant): object {
  const { storeId, order, redirectUrl, notifyUrl } = asObject(call.body);
  const { id, amount, currencyType } = asObject(order);
  if (storeId !== merchant.store_id) return refusal('Store not found');
  if (currencyType !== 'MYR' || !Number.isInteger(amount)) return refusal('Invalid amount');
  const values = { merchant: merchant.id, reference: asText(id), amount: Number(amount), currency: currencyType };
  const addresses = { redirectUrl: asText(redirectUrl), notifyUrl: asText(notifyUrl) };
  const payment = scene.ledger.open({ gateway, ...values, ...addresses }, VALID_SECONDS);
  return payment ? { code: 'SUCCESS', item: { checkoutId: payment.id } } : refusal('Duplicate order id');
}

export const revenueMonster: GatewayRoute = (call, scene) => {
  const { store, ledger } = scene;
  const body = asObject(call.body);
  if (call.path === '/v1/token') {
    const [client_id, secret_key] = basicCredentials(call);
    const merchant = body.grantType === 'client_credentials' && findMerchant(store, { client_id, secret_key });
    return merchant ? { accessToken: tokenOf(merchant) } : refusal('Invalid client');
  }
  if (!call.path.startsWith('/v3/payment/')) return undefined;
  const merchant = findMerchant(store, { id: /^Bearer token-(.+)$/.exec(call.headers.authorization ?? '')?.[1] });
  if (!merchant) return refusal('Invalid token');
  if (!isSigned(call, scene, merchant)) return refusal('Invalid signature');
  const own = (id: Json | undefined) => ledger.find({ gateway, merchant: merchant.id, id: asText(id) });

  switch (call.path) {
    case '/v3/payment/online':
      return createPayment(call, scene, merchant);
    case '/v3/payment/online/checkout': {
      const payment = own(body.checkoutId);
      return payment
        ? { code: 'SUCCESS', item: { url: pictureAddress(scene, payment.id) } }
        : refusal('No such payment');
    }
    case '/v3/payment/refund': {
      const objection = ledger.refund(own(body.transactionId), Number(asObject(body.refund).amount));
      return objection ? refusal(objection) : { code: 'SUCCESS', item: { status: 'FULL_REFUNDED' } };
    }
  }
};
