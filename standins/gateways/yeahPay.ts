/*
 * Plays a payment gateway over the shared ledger. One path takes an encrypted, signed envelope,
 * two others take plain requests for a charge or a refund. Both kinds of charge end in one promise
 * that stays pending until the ledger reports how the payment ended, so the HTTP reply is held
 * open meanwhile. Refusals are ordinary replies with a code, and undefined leaves the path to
 * whoever is asked next.
 */
import { createDecipheriv, createHash } from 'node:crypto';
import forge from 'node-forge';
import { asObject, asText, type Call, type Json, parseJson } from '../http';
import type { Payment } from './ledger';
import { findMerchant, newKeyPair } from './merchants';
import type { GatewayRoute, Scene } from './route';

const gateway = 'YeahPay';
const VALID_SECONDS = 180;
const PAY_WAYS: Record<string, string> = { 'TRADE.CARD.CONSUME': 'VISA', 'TRADE.QRCODE.PayNowPay': 'PayNow' };

/**
 * Made on first use and kept for the life of the module, so the sender that encrypts and the code
 * that decrypts share one pair.
 */
let keys: ReturnType<typeof newKeyPair> | undefined;

/** The pair for the envelope of a direct request. */
export function acceptanceKeys() {
  keys ??= newKeyPair();
  return keys;
}

const refusal = (msg: string) => ({ code: '-1008', msg });
/**
 * Rounding is needed because 19.99 * 100 gives 1998.9999999999998, which must count as 1999.
 */
const minorUnitsOf = (amount: Json | undefined) => Math.round(Number(amount) * 100);

/** Answers when the guest has finished at the card terminal. */
function charge(
  { ledger }: Scene,
  merchant: string,
  reference: string,
  amount: number,
  payWay: string,
): Promise<object> {
  return new Promise((resolve) => {
    // Handed to the ledger as a callback. The outer code stays "0" even for a failed payment, and
    // only `success`, a text, tells the outcome.
    const answer = ({ id, state }: Payment) => {
      const result =
        state === 'paid' ? { success: 'true', payWay } : { success: 'false', errorMsg: `Payment ${state}` };
      resolve({ code: '0', tradeCardResponse: { bizOrderId: reference, orderId: id, ...result } });
    };
    if (!ledger.open({ gateway, merchant, reference, amount, currency: '' }, VALID_SECONDS, answer))
      resolve(refusal('Duplicate order'));
  });
}

function accept({ body, headers }: Call, scene: Scene) {
  const { data, key, messageHeader, securityTrailer } = asObject(body);
  const { nonce, sign } = asObject(securityTrailer);
  const merchant = findMerchant(scene.store, {
    client_id: headers.appid,
    store_id: asText(asObject(messageHeader).deviceSn),
  });
  // Node no longer deciphers this padding.
  const aesKey = forge.pki.privateKeyFromPem(acceptanceKeys().privateKey).decrypt(forge.util.hexToBytes(asText(key)));
  // The decrypted key is itself base64 text, while nonce and data are hex. A key or nonce of the
  // wrong length throws here, and the server turns that into status 400.
  const decipher = createDecipheriv('aes-128-cbc', Buffer.from(aesKey, 'base64'), Buffer.from(asText(nonce), 'hex'));
  const text = decipher.update(asText(data), 'hex', 'utf8') + decipher.final('utf8');
  const { amount, bizOrderId } = asObject(asObject(parseJson(text)).paymentRequest);
  // The signed text is rebuilt, so the field order matters: secret "s", amount 5 and order "A"
  // give s{"paymentRequest":{"amount":5,"bizOrderId":"A"}}.
  const signed = `${merchant?.secret_key}${JSON.stringify({ paymentRequest: { amount, bizOrderId } })}`;
  if (!merchant || createHash('sha256').update(signed).digest('hex') !== sign) return refusal('Invalid sign');
  return charge(scene, merchant.id, asText(bizOrderId), minorUnitsOf(amount), 'VISA');
}

export const yeahPay: GatewayRoute = (call, scene) => {
  if (call.path === '/acceptance/acceptance-mis-pos/sync') return accept(call, scene);
  if (!['/yeahpay/cloud_cardpay', '/yeahpay/cloud_refund'].includes(call.path)) return undefined;
  const { devicesn, salt, action, amount, bizorderid } = asObject(call.body);
  const credentials = { client_id: call.headers.appid, store_id: asText(devicesn), secret_key: asText(salt) };
  const merchant = findMerchant(scene.store, credentials)?.id;
  if (!merchant) return refusal('Unknown device');
  // An amount sent as text, such as "12", is refused here before any conversion to minor units.
  if (typeof amount !== 'number') return refusal('Invalid amount');
  const reference = asText(bizorderid);

  if (call.path.endsWith('cardpay')) {
    const payWay = PAY_WAYS[asText(action)];
    return payWay ? charge(scene, merchant, reference, minorUnitsOf(amount), payWay) : refusal('Unknown action');
  }
  if (action !== 'TRADE.CARD.REFUND' && action !== 'TRADE.SCAN.REFUND') return refusal('Unknown action');
  // The ledger's refund gives a message on failure. When that is undefined, `success` is "true"
  // and JSON drops `errorMsg` from the reply.
  const errorMsg = scene.ledger.refund(scene.ledger.find({ gateway, merchant, reference }), minorUnitsOf(amount));
  return { code: '0', tradeCardResponse: { success: String(!errorMsg), errorMsg } };
};
