import { OfflineGuardError } from '@/core/backend';
import { type BuildConfig, bytesToText } from '@/core/desktop';
import { formatErrorMessage } from '@/core/errors';
import { memberOf, parseJson } from '@/core/json';
import { currencyPrecision, toUnitStringIn } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import type { GatewayAttempt } from '../../rules/attempt';
import { GATEWAYS, gatewayOfTitle, type References } from '../../rules/gateways';

/** The request may have been carried out. After any other error it was not. */
export class LostAnswerError extends Error {}

export type Outcome =
  | { type: 'created' | 'paid'; references: Partial<References> }
  | { type: 'refused'; failure: string }
  | { type: 'stillOpen'; isTraceable: boolean };

export interface GatewayClient {
  /** Throws when the gateway refuses. */
  create(terminal: Terminal, attempt: GatewayAttempt): Promise<Exclude<Outcome, { type: 'stillOpen' }>>;
  inquire?(terminal: Terminal, attempt: GatewayAttempt): Promise<Outcome>;
  /** Asks that the payment can no longer be paid. The next inquiry tells whether that came in time. */
  withdraw?(terminal: Terminal, attempt: GatewayAttempt): Promise<unknown>;
  /** Gives the payment's new status, "" for none. Throws unless the refund was accepted. */
  refund(terminal: Terminal, attempt: GatewayAttempt, reason: string): Promise<string>;
}

interface GatewayRequest {
  method?: 'GET' | 'POST';
  headers: Record<string, string>;
  body?: string;
  limitMs?: number;
}

const LIMIT_MS = 30_000;
export const JSON_CONTENT = { 'Content-Type': 'application/json' };

/** Sends once and never again: most of these requests move money. */
export async function send({ backend, fetch }: Terminal, url: string, request: GatewayRequest) {
  if (!backend.isAppOnline()) throw new OfflineGuardError();
  const { method = 'POST', headers, body, limitMs = LIMIT_MS } = request;
  try {
    const response = await fetch(url, { method, headers, body, signal: AbortSignal.timeout(limitMs) });
    return { status: response.status, text: await response.text() };
  } catch (cause) {
    // Otherwise staff would stand before a code for up to a minute without learning that the network is gone.
    void backend.checkNetwork();
    throw new LostAnswerError(formatErrorMessage(cause), { cause });
  }
}

/** Gateways put their refusals into the body, whatever the status. */
export async function askGateway(terminal: Terminal, url: string, request: GatewayRequest): Promise<object> {
  const { status, text } = await send(terminal, url, request);
  const reply = parseJson(text);
  if (typeof reply !== 'object' || !reply) throw new LostAnswerError(`Unreadable answer (HTTP ${status})`);
  return reply;
}

/** As a data URI. */
export async function fetchCodePicture({ fetch }: Terminal, url: string): Promise<string> {
  const response = await fetch(url, { signal: AbortSignal.timeout(LIMIT_MS) });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const type = response.headers.get('content-type')?.match(/^image\/[\w.+-]+/)?.[0] ?? 'image/png';
  return `data:${type};base64,${bytesToText(new Uint8Array(await response.arrayBuffer()), 'base64')}`;
}

/** A member of a reply as text; "" when it is missing. */
export function textOf(reply: unknown, ...path: string[]): string {
  const value = memberOf(reply, ...path);
  return value === undefined || typeof value === 'object' ? '' : String(value);
}

export function requireSetting({ config }: Terminal, name: keyof BuildConfig): string {
  if (!config[name]) throw new Error(`${name} is not set`);
  return config[name];
}

export function addressOf(terminal: Terminal, base: keyof BuildConfig, path: string): string {
  return requireSetting(terminal, base).replace(/\/+$/, '') + path;
}

type CredentialName = 'store_id' | 'client_id' | 'terminal_id' | 'secret_key' | 'private_key' | 'public_key';

/** Whose credentials count: an outlet may have two methods of one gateway, each with an account of its own. */
export type PaidThrough = Pick<GatewayAttempt, 'gateway' | 'sale' | 'methodId'>;

/** Reads the payment method. A credential that is neither there nor in its setting fails by name. */
export function credentialsOf({ db, config }: Terminal, { gateway, sale, methodId = sale?.methodId }: PaidThrough) {
  const { title } = GATEWAYS[gateway];
  const methods = db.query('PaymentMethodV2').all();
  const ofGateway = methods.filter(({ titleName }) => gatewayOfTitle(titleName) === gateway);
  // A bill can outlive its method.
  const method = ofGateway.find(({ quarnSubFuncId }) => quarnSubFuncId === methodId) ?? ofGateway[0];
  if (!method) throw new Error(`${title} credentials not configured`);
  return (name: CredentialName, setting?: keyof BuildConfig): string => {
    const isSealed = name === 'secret_key' || name === 'private_key';
    const own = isSealed ? db.read('PaymentMethodV2', method.quarnSubFuncId, name) : method[name];
    const value = own || (setting && config[setting]);
    if (!value) throw new Error(`${title} credentials incomplete: ${name}`);
    return value;
  };
}

export const unsupportedCurrency = (currency: string) => new Error(`Unsupported currency: ${currency}`);

export function twoDecimals({ amount, currency }: Pick<GatewayAttempt, 'amount' | 'currency'>): string {
  return Number(toUnitStringIn({ precision: currencyPrecision(currency) }, amount)).toFixed(2);
}

/** How the order is named to the guest. */
export function describeOrder({ db, store }: Terminal, billId: string) {
  const { outletAuth, generalSetting } = store.getState();
  const seller = [outletAuth.companyName, generalSetting.selectedOutlet_name];
  const receiptNo = db.get('TransactionV2', billId)?.receiptNo ?? '';
  return { title: `Order ${receiptNo}`, detail: [...seller, receiptNo].join(', '), seller: seller.join(' - ') };
}

/** Tells the back end whose payment a reference is. The payment goes on without it. */
export async function indexPayment({ backend, store }: Terminal, reference: string): Promise<void> {
  const row = { order_id: reference, schema: store.getState().outletAuth.companySchema };
  const { error } = await backend.supabaseClient.from('payments_index').insert(row);
  if (error) console.error('Error inserting to Supabase:', error.message);
}
