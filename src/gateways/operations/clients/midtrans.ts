/*
 * Takes QRIS payments in IDR through Midtrans, and can inquire about, withdraw and refund them.
 * Creation first settles on an order id that the gateway has not seen, then keeps it in the
 * references, because the paths of all later requests are built from it. One helper sends every
 * request with the secret key as Basic authorization. Success codes differ by request: a charge
 * must answer 201, a refund 200.
 */
import { memberOf } from '@/core/json';
import type { Terminal } from '@/core/terminal';
import { requireBill } from '@/sales/operations/bills';
import type { GatewayAttempt } from '../../rules/attempt';
import { attemptsOn } from '../../rules/billFields';
import { midtransOrderId } from '../../rules/gateways';
import { base64Of } from '../../rules/signing';
import {
  addressOf,
  askGateway,
  credentialsOf,
  type GatewayClient,
  indexPayment,
  JSON_CONTENT,
  type Outcome,
  textOf,
  unsupportedCurrency,
} from './requests';

const [ACCEPTED, CREATED, ORDER_ID_USED] = ['200', '201', '406'];
/**
 * Bounds the search for a free order id, so a gateway that keeps answering 406 cannot hold the
 * charge forever.
 */
const MAX_ORDER_IDS = 20;

const refusalIn = (reply: object) => new Error(textOf(reply, 'status_message') || 'Midtrans error');

function ask(terminal: Terminal, attempt: GatewayAttempt, method: 'GET' | 'POST', path: string, body?: object) {
  // The key stands as the user name with an empty password, hence the colon at its end. No setting
  // is named as a fallback, so the key must be on the payment method.
  const Authorization = `Basic ${base64Of(`${credentialsOf(terminal, attempt)('secret_key')}:`)}`;
  return askGateway(terminal, addressOf(terminal, 'MIDTRANS_API_BASE', `/v2/${path}`), {
    method,
    headers: { Accept: 'application/json', Authorization, ...(body && JSON_CONTENT) },
    body: body && JSON.stringify(body),
  });
}

const pathOf = ({ references }: GatewayAttempt, action: string) =>
  `${encodeURIComponent(references.orderId)}/${action}`;

/**
 * The order id is left out on purpose of merging: creation adds the one it used, and a paid
 * outcome does not touch the stored one.
 */
function referencesIn(reply: object) {
  const paymentMethod = textOf(reply, 'payment_type').toUpperCase();
  return { transId: textOf(reply, 'transaction_id'), paymentMethod, rawResponse: JSON.stringify(reply) };
}

function pictureIn(reply: object): string {
  const actions = memberOf(reply, 'actions');
  const urlOf = (name: string) =>
    Array.isArray(actions) &&
    textOf(
      actions.find((action) => textOf(action, 'name') === name),
      'url',
    );
  // The newer picture action is preferred; "" results when neither is offered or actions is not a
  // list.
  return urlOf('generate-qr-code-v2') || urlOf('generate-qr-code') || '';
}

/** Another terminal or a cancelled split may have used an id that this bill does not know: then the next is taken. */
async function charge(terminal: Terminal, attempt: GatewayAttempt) {
  const { billId, amount } = attempt;
  const bill = requireBill(terminal.db, billId);
  // Parts of a split that are already paid have used ids too, and they are bills of their own. One
  // that is no longer in the database adds only an empty entry.
  const bills = [bill, ...bill.paidSplitTransIds.map((id) => terminal.db.get('TransactionV2', id))];
  const used = [
    ...bills.map((known) => known?.paymentGatewayOrderId ?? ''),
    ...attemptsOn(bill).map(({ references }) => references.orderId),
  ];
  // If the first two ids are answered with 406 and the third with 201, three requests go out and
  // the third id is returned. Each rejected id joins the used ones, so the next round has to pick
  // another.
  for (let tried = 1; ; tried++) {
    const orderId = midtransOrderId(bill.receiptNo, used);
    const reply = await ask(terminal, attempt, 'POST', 'charge', {
      payment_type: 'qris',
      transaction_details: { order_id: orderId, gross_amount: String(amount) },
      custom_expiry: { expiry_duration: 5, unit: 'minute' },
    });
    // The twentieth reply is returned even if it is 406 again; creation then throws it as a
    // refusal.
    if (textOf(reply, 'status_code') !== ORDER_ID_USED || tried === MAX_ORDER_IDS) return { orderId, reply };
    used.push(orderId);
  }
}

async function createMidTransPayment(terminal: Terminal, attempt: GatewayAttempt) {
  if (attempt.currency !== 'IDR') throw unsupportedCurrency(attempt.currency);
  const { orderId, reply } = await charge(terminal, attempt);
  if (textOf(reply, 'status_code') !== CREATED) throw refusalIn(reply);
  const references = { ...referencesIn(reply), orderId, address: pictureIn(reply) };
  // Indexed before the picture is checked, because the gateway has already opened the payment even
  // if no code can be shown.
  await indexPayment(terminal, references.transId);
  if (!references.address) throw new Error('QR code not found');
  return { type: 'created', references } as const;
}

async function getMidTransPaymentStatus(terminal: Terminal, attempt: GatewayAttempt): Promise<Outcome> {
  const reply = await ask(terminal, attempt, 'GET', pathOf(attempt, 'status'));
  const status = textOf(reply, 'transaction_status');
  if (status === 'settlement') return { type: 'paid', references: referencesIn(reply) };
  if (['expire', 'cancel', 'deny'].includes(status)) return { type: 'refused', failure: `Payment failed (${status})` };
  // Any status other than these leaves the payment open, and a reply without one is marked as not
  // traceable.
  return { type: 'stillOpen', isTraceable: status !== '' };
}

/**
 * The reply is passed on unjudged, since the next inquiry decides how the payment ended.
 */
function cancelMidTransPayment(terminal: Terminal, attempt: GatewayAttempt) {
  return ask(terminal, attempt, 'POST', pathOf(attempt, 'cancel'));
}

async function refundMidTransPayment(terminal: Terminal, attempt: GatewayAttempt): Promise<string> {
  // The time in milliseconds gives refunds made at different moments different keys.
  const refund = { refund_key: `refund-${terminal.now().getTime()}`, amount: attempt.amount, reason: 'POS Refund' };
  const reply = await ask(terminal, attempt, 'POST', pathOf(attempt, 'refund/online/direct'), refund);
  if (textOf(reply, 'status_code') !== ACCEPTED) throw refusalIn(reply);
  // An accepted refund brings no new payment status, which the client contract expresses as "".
  return '';
}

export const midtrans: GatewayClient = {
  create: createMidTransPayment,
  inquire: getMidTransPaymentStatus,
  withdraw: cancelMidTransPayment,
  refund: refundMidTransPayment,
};
