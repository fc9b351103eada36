/*
 * Takes payments through Fiuu by showing a QR code, asking after its status and refunding it. Each
 * of the three operations builds its own members and hands them to one sender, which adds the
 * common ones, signs the form and posts it to the script named. The reference chosen at creation
 * is kept as transId, and both inquiry and refund find the payment by it. Replies are turned into
 * outcomes by their status code, or into errors carrying the gateway's own reason.
 */
import { randomDigits } from '@/core/random';
import type { Terminal } from '@/core/terminal';
import type { GatewayAttempt } from '../../rules/attempt';
import { fiuuChannelName } from '../../rules/gateways';
import { signedFiuuForm } from '../../rules/signing';
import {
  addressOf,
  askGateway,
  credentialsOf,
  describeOrder,
  type GatewayClient,
  indexPayment,
  type Outcome,
  textOf,
  twoDecimals,
  unsupportedCurrency,
} from './requests';

/**
 * A currency with no channel here is refused before any request is sent.
 */
const CHANNEL_BY_CURRENCY: Readonly<Record<string, string>> = { MYR: '24', SGD: '38', THB: '39', PHP: '40' };
const [ACCEPTED, FAILED] = ['00', '99'];

const withoutBlanks = (text: string) => text.replace(/\s/g, '');
const businessDate = ({ now }: Terminal) => now().toISOString().slice(0, 10);
/**
 * Code and message are joined when both are there, as in "40103 Invalid signature"; either may be
 * missing, and the fixed text stands in only when both are.
 */
const reasonIn = (reply: object) =>
  [textOf(reply, 'errorCode'), textOf(reply, 'message')].filter(Boolean).join(' ') || 'Fiuu error';

type Script = 'precreate' | 'inquiry' | 'refund';

function post(terminal: Terminal, attempt: GatewayAttempt, script: Script, members: Record<string, string>) {
  const credential = credentialsOf(terminal, attempt);
  // Creating a code goes to a different host setting from inquiry and refund.
  const base = script === 'precreate' ? 'FIUU_PRECREATE_BASE' : 'FIUU_API_BASE';
  const applicationCode = credential('client_id', 'FIUU_APPLICATION_CODE');
  const form = { applicationCode, version: 'v4', hashType: 'hmac-sha256', ...members };
  // The signature is made over the finished form, so members have to be complete before this call.
  return askGateway(terminal, addressOf(terminal, base, `/RMS/API/MOLOPA/${script}.php`), {
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: signedFiuuForm(form, credential('secret_key', 'FIUU_SECRET_KEY')),
  });
}

/**
 * Here orderId is the gateway's own number. The reference that later requests need is not in this
 * result, so creation adds it as transId.
 */
function referencesIn(reply: object) {
  const paymentMethod = fiuuChannelName(textOf(reply, 'channelId'));
  return { orderId: textOf(reply, 'molTransactionId'), paymentMethod, rawResponse: JSON.stringify(reply) };
}

async function getFiuuQrPaymentRequest(terminal: Terminal, attempt: GatewayAttempt) {
  const channelId = CHANNEL_BY_CURRENCY[attempt.currency];
  if (!channelId) throw unsupportedCurrency(attempt.currency);
  const credential = credentialsOf(terminal, attempt);
  const { title, detail } = describeOrder(terminal, attempt.billId);
  // By the second alone two terminals could share a reference, and one payment would close both bills.
  const referenceId = terminal.now().toISOString().replace(/\D/g, '').slice(0, 14) + randomDigits(10, 16);
  const reply = await post(terminal, attempt, 'precreate', {
    referenceId,
    channelId,
    currencyCode: attempt.currency,
    amount: twoDecimals(attempt),
    description: withoutBlanks(detail),
    storeId: credential('store_id', 'FIUU_STORE_ID'),
    terminalId: credential('terminal_id', 'FIUU_TERMINAL_ID'),
    imageFormat: 'png',
    imageSize: '300x300',
    businessDate: businessDate(terminal),
    validityDuration: '120',
    metadata: withoutBlanks(JSON.stringify({ billTitle: title, billDetail: detail })),
  });
  const address = textOf(reply, 'imageUrl');
  // A reply without a picture address counts as a refusal, whatever its status code says.
  if (!address) throw new Error(reasonIn(reply));
  // The reference the gateway echoes wins, and ours serves when the reply has none. It must be
  // stored, or the payment could be neither inquired about nor refunded.
  const transId = textOf(reply, 'referenceId') || referenceId;
  await indexPayment(terminal, transId);
  return { type: 'created', references: { ...referencesIn(reply), transId, address } } as const;
}

async function getFiuuPaymentStatus(terminal: Terminal, attempt: GatewayAttempt): Promise<Outcome> {
  const reply = await post(terminal, attempt, 'inquiry', { referenceId: attempt.references.transId });
  const statusCode = textOf(reply, 'statusCode');
  if (statusCode === ACCEPTED) return { type: 'paid', references: referencesIn(reply) };
  if (statusCode === FAILED) return { type: 'refused', failure: 'Payment failed' };
  // Any other code leaves the payment open; a reply with no code at all also marks it as not
  // traceable.
  return { type: 'stillOpen', isTraceable: statusCode !== '' };
}

async function cancelTransaction_fiuu(terminal: Terminal, attempt: GatewayAttempt, reason: string): Promise<string> {
  // A refund carries a new reference of its own and names the payment separately in
  // paymentReferenceId.
  const reply = await post(terminal, attempt, 'refund', {
    referenceId: randomDigits(24, 16),
    paymentReferenceId: attempt.references.transId,
    currencyCode: attempt.currency,
    amount: twoDecimals(attempt),
    description: reason,
    businessDate: businessDate(terminal),
  });
  if (textOf(reply, 'statusCode') !== ACCEPTED) throw new Error(reasonIn(reply));
  return textOf(reply, 'item', 'status');
}

export const fiuu: GatewayClient = {
  create: getFiuuQrPaymentRequest,
  inquire: getFiuuPaymentStatus,
  refund: cancelTransaction_fiuu,
};
