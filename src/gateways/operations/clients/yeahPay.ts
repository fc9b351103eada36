/*
 * Charges and refunds guests at YeahPay's card terminals by way of a forwarder. Payment and refund
 * each choose an action for the attempt's gateway and hand it to one shared request, which builds
 * the body and judges the reply: an approval returns the trade, a refusal throws an ordinary
 * error, and a reply that settles nothing throws LostAnswerError. A separate path goes past the
 * forwarder with a request enciphered under a fresh key, and reports an HTTP failure as a value.
 */
import { bytesToHex } from '@noble/hashes/utils.js';
import { bytesToText, textToBytes } from '@/core/desktop';
import { memberOf, parseJson } from '@/core/json';
import { randomDigits } from '@/core/random';
import type { Terminal } from '@/core/terminal';
import type { GatewayAttempt } from '../../rules/attempt';
import { yeahPaySign } from '../../rules/signing';
import {
  addressOf,
  askGateway,
  credentialsOf,
  type GatewayClient,
  JSON_CONTENT,
  LostAnswerError,
  requireSetting,
  send,
  textOf,
  twoDecimals,
} from './requests';
import { RsaCrypto } from './rsaCrypto';

/** The forwarder answers when the guest has finished at the card terminal. */
const GUEST_LIMIT_MS = 10 * 60_000;
const CARD_PAYMENT = 'TRADE.CARD.CONSUME';

/**
 * The random end tells apart references made within the same millisecond.
 */
export const newGatewayOrderRef = (now: Date) => `${now.getTime()}${randomDigits(6, 36).toUpperCase()}`;
const newGatewayServiceId = () => randomDigits(13, 36).toUpperCase();

/**
 * Gives the card terminal's part of the reply, and throws unless it approved. Whatever else answers, such as a proxy
 * that has lost patience, knows nothing of the guest's money.
 */
async function forward(terminal: Terminal, attempt: GatewayAttempt, path: string, members: object) {
  const credential = credentialsOf(terminal, attempt);
  const reply = await askGateway(terminal, addressOf(terminal, 'YEAHPAY_FORWARDER_BASE', `/yeahpay/${path}`), {
    headers: { ...JSON_CONTENT, Appid: credential('client_id', 'YEAHPAY_APP_ID') },
    body: JSON.stringify({
      devicesn: credential('store_id', 'YEAHPAY_DEVICE_SERIAL'),
      salt: credential('secret_key', 'YEAHPAY_SALT'),
      amount: Number(twoDecimals(attempt)),
      numCpyPrint: 1,
      bizorderid: attempt.references.transId,
      ...members,
      salesn: 'POSTest213',
      serviceid: newGatewayServiceId(),
    }),
    limitMs: GUEST_LIMIT_MS,
  });
  const trade = memberOf(reply, 'tradeCardResponse');
  const [success, errorMsg] = [textOf(trade, 'success'), textOf(trade, 'errorMsg')];
  // A code that is no number gives NaN and an empty text gives 0, so neither refuses; only a
  // negative code does, even beside a success of 'true'.
  const isRefused = Number(textOf(reply, 'code')) < 0;
  if (success === 'true' && !isRefused) return trade;
  // Any other success value, or an error message, is also a definite no. A reply with none of
  // these leaves open whether the guest was charged, hence the separate error below.
  if (isRefused || success || errorMsg) throw new Error(errorMsg || textOf(reply, 'msg') || 'Payment failed');
  throw new LostAnswerError(`No result in the answer: ${JSON.stringify(reply)}`);
}

async function handleYeahPayPayment(terminal: Terminal, attempt: GatewayAttempt) {
  const action = attempt.gateway === 'yeahPayCard' ? CARD_PAYMENT : 'TRADE.QRCODE.PayNowPay';
  const trade = await forward(terminal, attempt, 'cloud_cardpay', { action });
  const references = {
    transId: textOf(trade, 'bizOrderId') || attempt.references.transId,
    orderId: textOf(trade, 'orderId'),
    paymentMethod: textOf(trade, 'payWay'),
    rawResponse: JSON.stringify(trade),
  };
  return { type: 'paid', references } as const;
}

async function refundYeahPayPayment(terminal: Terminal, attempt: GatewayAttempt): Promise<string> {
  const action = attempt.gateway === 'yeahPayCard' ? 'TRADE.CARD.REFUND' : 'TRADE.SCAN.REFUND';
  // The refund has an id of its own; the payment it concerns is named by bizorderid in the shared
  // body.
  const bizRefundid = `REFUND${newGatewayOrderRef(terminal.now())}`;
  await forward(terminal, attempt, 'cloud_refund', { action, bizRefundid });
  return '';
}

export const yeahPay: GatewayClient = { create: handleYeahPayPayment, refund: refundYeahPayPayment };

async function encipher(data: object, publicKey: string) {
  const secret = () => crypto.getRandomValues(new Uint8Array(16));
  // Key and IV are drawn separately for each request, 16 bytes each: an AES-128 key and one CBC
  // block.
  const [keyBytes, iv] = [secret(), secret()];
  const key = await crypto.subtle.importKey('raw', keyBytes, 'AES-CBC', false, ['encrypt']);
  const cipherText = await crypto.subtle.encrypt({ name: 'AES-CBC', iv }, key, textToBytes(JSON.stringify(data)));
  // RSA wraps the Base64 text of the key, not its raw bytes. The Base64 result is then turned into
  // hex like the other parts.
  const wrappedKey = await RsaCrypto.encryptPKCS1v15(bytesToText(keyBytes, 'base64'), publicKey);
  return {
    data: bytesToHex(new Uint8Array(cipherText)),
    key: bytesToHex(textToBytes(wrappedKey, 'base64')),
    nonce: bytesToHex(iv),
  };
}

/**
 * A card payment past the forwarder, in YeahPay's own envelope. The reply stays enciphered.
 * @public
 */
export async function getYeahPayPaymentRequest(terminal: Terminal, price: Pick<GatewayAttempt, 'amount' | 'currency'>) {
  const request = { paymentRequest: { amount: twoDecimals(price), bizOrderId: newGatewayOrderRef(terminal.now()) } };
  const { data, key, nonce } = await encipher(request, requireSetting(terminal, 'YEAHPAY_PUBLIC_KEY'));
  const messageHeader = {
    action: CARD_PAYMENT,
    deviceSn: requireSetting(terminal, 'YEAHPAY_DEVICE_SERIAL'),
    messageType: 'Request',
    protocolVersion: '1.0',
    saleSn: 'POSSystemID123',
    serviceId: newGatewayServiceId(),
  };
  // The signature covers the plain request, not its enciphered form, so both must come from the
  // same object.
  const sign = yeahPaySign(requireSetting(terminal, 'YEAHPAY_SALT'), request);
  const url = addressOf(terminal, 'YEAHPAY_ACCEPTANCE_BASE', '/acceptance/acceptance-mis-pos/sync');
  const { status, text } = await send(terminal, url, {
    headers: { ...JSON_CONTENT, AppId: requireSetting(terminal, 'YEAHPAY_APP_ID'), 'Accept-Language': 'en' },
    body: JSON.stringify({ data, key, messageHeader, securityTrailer: { cryptoVersion: '1.0', nonce, sign } }),
    limitMs: GUEST_LIMIT_MS,
  });
  if (status !== 200) return { success: false, msg: `API HTTP Error ${status}: ${text.slice(0, 100)}...` } as const;
  return { success: true, status, data: parseJson(text) } as const;
}
