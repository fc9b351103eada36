/*
 * Takes MYR payments through Revenue Monster's web checkout and refunds them. Creation fetches an
 * access token, opens a checkout with a signed request and keeps a random order id. The outcome is
 * not asked of the gateway but read from the company's transaction rows in the back end, found by
 * that order id. So the bill's row must carry the id before a notification comes. Since split
 * parts are charged through the main bill's row, much of the code keeps an earlier part's
 * transaction id from being taken for the current one.
 */
import { dataOrThrow } from '@/core/backend';
import { randomDigits } from '@/core/random';
import type { Terminal } from '@/core/terminal';
import { updateBill } from '@/sales/operations/bills';
import { uploadTransactions } from '@/sync/operations/bills/billUpload';
import { openCompanyScope } from '@/sync/operations/foundations/companyScope';
import type { GatewayAttempt } from '../../rules/attempt';
import { base64Of, revenueMonsterJson, revenueMonsterSignedText } from '../../rules/signing';
import {
  addressOf,
  askGateway,
  credentialsOf,
  describeOrder,
  type GatewayClient,
  indexPayment,
  JSON_CONTENT,
  type PaidThrough,
  requireSetting,
  textOf,
  unsupportedCurrency,
} from './requests';
import { RsaCrypto } from './rsaCrypto';

const CURRENCY = 'MYR';

const refusalIn = (reply: object) => new Error(textOf(reply, 'error', 'message') || 'Revenue Monster error');

/** Gives the access token. */
export async function getCredentials_RM(terminal: Terminal, paid: PaidThrough): Promise<string> {
  const credential = credentialsOf(terminal, paid);
  // Client id and secret key are read without a fallback setting, so both must be on the payment
  // method.
  const Authorization = `Basic ${base64Of(`${credential('client_id')}:${credential('secret_key')}`)}`;
  const reply = await askGateway(terminal, addressOf(terminal, 'REVENUE_MONSTER_OAUTH_BASE', '/v1/token'), {
    headers: { ...JSON_CONTENT, Authorization },
    body: JSON.stringify({ grantType: 'client_credentials' }),
  });
  const token = textOf(reply, 'accessToken');
  if (!token) throw refusalIn(reply);
  return token;
}

async function sign(terminal: Terminal, paid: PaidThrough, text: string): Promise<string> {
  const credential = credentialsOf(terminal, paid);
  const privateKey = credential('private_key', 'REVENUE_MONSTER_PRIVATE_KEY');
  // Whatever the signing reports is replaced by one message that names the credential, so staff
  // learn which field to correct.
  const signature = await RsaCrypto.signPKCS1v15(text, 'SHA256', privateKey).catch(() => {
    throw new Error('Revenue Monster credentials unreadable: private_key');
  });
  // Being async turns a missing public_key, which throws at once, into a rejection that the catch
  // below can absorb.
  const check = async () =>
    RsaCrypto.verifyPKCS1v15(signature, text, 'SHA256', credential('public_key', 'REVENUE_MONSTER_PUBLIC_KEY'));
  // A mismatch only warns, because the gateway judges the signature by the key it holds, not by
  // the one stored here.
  if (!(await check().catch(() => false))) console.warn('Revenue Monster: public_key does not match private_key');
  return signature;
}

interface SignedRequest {
  token: string;
  path: string;
  /**
   * The members that get signed.
   */
  request: object;
  /**
   * The text to send when plain JSON of the request will not do; it must carry the same members as
   * the signed request.
   */
  body?: string;
}

async function postSigned(terminal: Terminal, paid: PaidThrough, { token, path, request, body }: SignedRequest) {
  const url = addressOf(terminal, 'REVENUE_MONSTER_API_BASE', path);
  const now = terminal.now().getTime();
  // The nonce joins random characters to the time in milliseconds, while the timestamp is in whole
  // seconds: 1700000000123 gives "1700000000".
  const [nonce, timestamp] = [randomDigits(11, 36) + now, String(Math.floor(now / 1000))];
  const signature = await sign(terminal, paid, revenueMonsterSignedText(request, url, nonce, timestamp));
  // Nonce and timestamp are sent exactly as they were signed; a value made anew here would break
  // the signature.
  const signed = { 'X-Signature': `sha256 ${signature}`, 'X-Nonce-Str': nonce, 'X-Timestamp': timestamp };
  const headers = { ...JSON_CONTENT, Authorization: `Bearer ${token}`, ...signed };
  return askGateway(terminal, url, { headers, body: body ?? JSON.stringify(request) });
}

async function getTransactionId_RM(terminal: Terminal, token: string, attempt: GatewayAttempt) {
  const { billId, amount } = attempt;
  const page = addressOf(terminal, 'REVENUE_MONSTER_CHECKOUT_BASE', '/v4/checkout?checkoutId=');
  const { title, detail, seller } = describeOrder(terminal, billId);
  // Made anew for each checkout, so the rows of one attempt can be told from those of another on
  // the same bill.
  const orderId = randomDigits(24, 16);
  const request = {
    storeId: credentialsOf(terminal, attempt)('store_id'),
    order: { id: orderId, title, detail, additionalData: seller, amount, currencyType: CURRENCY },
    method: [],
    layoutVersion: 'v4',
    type: 'WEB_PAYMENT',
    redirectUrl: requireSetting(terminal, 'REVENUE_MONSTER_REDIRECT_URL'),
    notifyUrl: `${terminal.backend.activeBackendUrl().replace(/\/+$/, '')}/functions/v1/revenue-monster-notify`,
  };
  // The body is written by the signing rules' own serializer instead of the default one.
  const reply = await postSigned(terminal, attempt, {
    token,
    path: '/v3/payment/online',
    request,
    body: revenueMonsterJson(request),
  });
  const checkoutId = textOf(reply, 'item', 'checkoutId');
  if (!checkoutId) throw refusalIn(reply);
  // The order id is ours and is put over the reply. The address is the checkout page with the
  // gateway's id at its end.
  return { ...reply, orderId, checkoutUrl: page + checkoutId };
}

/** @public */
export function generateDuitNowQRCode_RM(terminal: Terminal, paid: PaidThrough, token: string, checkoutId: string) {
  const request = { checkoutId, type: 'DUITNOW_QRCODE', method: '' };
  return postSigned(terminal, paid, { token, path: '/v3/payment/online/checkout', request });
}

/** The gateway has no status request: its notification fills the rows of the bills that bear the order's id. */
async function notifiedRows(terminal: Terminal, column: 'transaction_id' | 'paymentGateway_orderId', value: string) {
  const scope = await openCompanyScope(terminal);
  const columns =
    'transaction_id, paymentGateway_orderId, paymentGateway_transId, paymentGateway_transStatus, paymentGateway_paymentMethod';
  // An answer without data counts as no rows, whereas a failed query throws.
  const rows: unknown[] =
    dataOrThrow('transactions', await scope.selectOwned('transactions', columns).eq(column, value)) ?? [];
  // Missing columns become "" and the status is put in lower case, so callers can compare with
  // plain words.
  return rows.map((row) => ({
    billId: textOf(row, 'transaction_id'),
    orderId: textOf(row, 'paymentGateway_orderId'),
    transId: textOf(row, 'paymentGateway_transId'),
    status: textOf(row, 'paymentGateway_transStatus').toLowerCase(),
    paymentMethod: textOf(row, 'paymentGateway_paymentMethod'),
  }));
}

/**
 * A split part's transaction id arrives on the main bill's row, which the next charge takes over: the part gets it
 * first. Gives the id that stays on that row.
 */
export async function handTransIdToPart(terminal: Terminal, billId: string): Promise<string> {
  const { db } = terminal;
  const [row] = await notifiedRows(terminal, 'transaction_id', billId);
  if (!row?.transId) return '';
  // Parts that are not in the local database drop out here.
  const parts = (db.get('TransactionV2', billId)?.paidSplitTransIds ?? []).flatMap(
    (id) => db.get('TransactionV2', id) ?? [],
  );
  // The order id tells which part the notification was for. A part that already has a transaction
  // id is never overwritten.
  const part = parts.find((paid) => paid.paymentGatewayOrderId === row.orderId && !paid.paymentGatewayTransId);
  // If the row bears order A and id T1, the part charged as A gets T1, unless some part holds T1
  // already. T1 is returned either way, so the next charge can recognize it as old.
  if (part && !parts.some(({ paymentGatewayTransId }) => paymentGatewayTransId === row.transId))
    db.write((tx) => updateBill(tx, part.id, { paymentGatewayTransId: row.transId }));
  return row.transId;
}

/** Throws unless the bill's row bears the order id afterwards: a notification that finds no row is lost. */
export async function uploadOrderId(terminal: Terminal, { billId, references }: GatewayAttempt): Promise<void> {
  const { error } = await uploadTransactions(terminal, [billId], { force: true });
  // The row itself decides, not the upload's result: an upload error is thrown only if no row
  // bears the order id.
  const rows = await notifiedRows(terminal, 'paymentGateway_orderId', references.orderId);
  if (rows.length === 0) throw error ?? new Error('The bill could not be uploaded');
}

async function transIdOf(terminal: Terminal, { billId, references }: GatewayAttempt): Promise<string> {
  const rows = await notifiedRows(terminal, 'paymentGateway_orderId', references.orderId);
  const own = rows.find((row) => row.billId === billId);
  // The bill's own row comes first, then the id stored with the attempt, then any other row of the
  // order.
  const candidates = [own?.transId, references.transId, ...rows.map(({ transId }) => transId)];
  // Empty ids and the one left from an earlier part are passed over. With T1 as the earlier id, a
  // row still showing T1 and a stored T2, the refund goes to T2. Without this check it could give
  // back another guest's payment.
  const transId = candidates.find((id) => id && id !== references.earlierTransId);
  if (!transId) throw new Error('Transaction not found');
  return transId;
}

async function cancelTransaction_RM(terminal: Terminal, attempt: GatewayAttempt, reason: string): Promise<string> {
  const token = await getCredentials_RM(terminal, attempt);
  // Looked up before the refund is posted, so a payment without a usable id fails with no money
  // moved.
  const transactionId = await transIdOf(terminal, attempt);
  const refund = { type: 'FULL', currencyType: CURRENCY, amount: attempt.amount };
  const request = { transactionId, refund, reason };
  const reply = await postSigned(terminal, attempt, { token, path: '/v3/payment/refund', request });
  if (textOf(reply, 'code') !== 'SUCCESS') throw refusalIn(reply);
  return textOf(reply, 'item', 'status');
}

export const revenueMonster: GatewayClient = {
  async create(terminal, attempt) {
    if (attempt.currency !== CURRENCY) throw unsupportedCurrency(attempt.currency);
    // Both must finish before the checkout is opened: the new charge takes over the row that the
    // earlier id is read from.
    const [token, earlierTransId] = await Promise.all([
      getCredentials_RM(terminal, attempt),
      handTransIdToPart(terminal, attempt.billId),
    ]);
    const reply = await getTransactionId_RM(terminal, token, attempt);
    const { orderId, checkoutUrl: address } = reply;
    // The order id is what gets indexed, as no transaction id exists at this point.
    await indexPayment(terminal, orderId);
    return { type: 'created', references: { orderId, address, earlierTransId, rawResponse: JSON.stringify(reply) } };
  },

  async inquire(terminal, { references }) {
    const rows = await notifiedRows(terminal, 'paymentGateway_orderId', references.orderId);
    // One successful row is enough, and it is looked for before failures, so a failed row beside
    // it does not refuse a paid bill.
    const paid = rows.find(({ status }) => status === 'success');
    if (paid) {
      // An id equal to the earlier one belongs to a previous part, so the payment is reported as
      // paid with no id instead of the wrong one.
      const transId = paid.transId === references.earlierTransId ? '' : paid.transId;
      return { type: 'paid', references: { transId, paymentMethod: paid.paymentMethod } };
    }
    if (rows.some(({ status }) => status === 'failed')) return { type: 'refused', failure: 'Payment failed' };
    // Traceable here means that some row bears the order id, whatever its status.
    return { type: 'stillOpen', isTraceable: rows.length > 0 };
  },

  refund: cancelTransaction_RM,
};
