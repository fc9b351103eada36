import * as v from 'valibot';
import { HOUR_MS } from '@/core/durations';
import { clamp } from '@/core/numbers';

export const KDS_PORT = 9310;
export const KDS_PROTOCOL_VERSION = 1;
export const KDS_PROTOCOL_RANGE = { min: KDS_PROTOCOL_VERSION, max: KDS_PROTOCOL_VERSION };
export const KDS_CAPABILITIES = ['snapshot.v1', 'test.v1', 'status.v1', 'progress.v1', 'availability.v1'];
export const KDS_MAX_BACKOFF_MS = 30_000;
/** For how long both sides keep each other informed about a ticket. */
export const KDS_SYNC_WINDOW_MS = 12 * HOUR_MS;
const MAX_QUEUED_DELAY_MS = 2 * HOUR_MS;

export type KdsPath = 'lan' | 'cloud';

export interface KdsAddress {
  ip: string;
  port: number;
}

export interface KdsPosIdentity {
  posDeviceId: string;
  posName: string;
  appVersion: string;
}

export interface KdsEnvelope {
  v: number;
  msgId: string;
  type: string;
  /** A device id, or "*" for whoever receives it. */
  to: string;
  /** Only the relay's word for it counts. On the local network the sender is whoever proved itself in the handshake. */
  from?: { deviceId: string; kind: string };
  outletId?: string;
  sentAt: string;
  body: object;
  /** How long a ticket has waited in the terminal's outbox. */
  queuedMs?: number;
}

const IncomingSchema = v.object({
  type: v.string(),
  msgId: v.fallback(v.string(), ''),
  from: v.fallback(v.optional(v.object({ deviceId: v.string(), kind: v.string() })), undefined),
  body: v.optional(v.unknown()),
  queuedMs: v.optional(v.unknown()),
});

/** What a receiver looks at. The body is unchecked: `bodies.ts` has a reader for each type. */
export type KdsIncoming = v.InferOutput<typeof IncomingSchema>;

/** A reader that gives the checked value, or nothing. */
export function readerOf<Schema extends v.GenericSchema>(schema: Schema) {
  return (value: unknown): v.InferOutput<Schema> | undefined => {
    const result = v.safeParse(schema, value);
    return result.success ? result.output : undefined;
  };
}

export const readIncoming = readerOf(IncomingSchema);

const newMessageId = () => crypto.randomUUID();

export function makeKdsMessage(
  type: string,
  body: object,
  { to, from, outletId }: Partial<Pick<KdsEnvelope, 'to' | 'from' | 'outletId'>> = {},
): KdsEnvelope {
  return {
    v: KDS_PROTOCOL_VERSION,
    msgId: newMessageId(),
    type,
    to: to || '*',
    ...(from && { from }),
    ...(outletId && { outletId }),
    sentAt: new Date().toISOString(),
    body,
  };
}

/** What a till shows a screen: to one that has proven itself a proof, to an older one the token. */
export type KdsCredential = { proof: string } | { token: string } | { pairCode: string };

export function makeHelloBody(identity: KdsPosIdentity, credential: KdsCredential) {
  const { posDeviceId, posName, appVersion } = identity;
  return { posDeviceId, posName, appVersion, protocol: KDS_PROTOCOL_RANGE, caps: [...KDS_CAPABILITIES], ...credential };
}

export function queuedDelayMs({ queuedMs }: Pick<KdsIncoming, 'queuedMs'>): number {
  const delay = Number(queuedMs);
  return Number.isFinite(delay) && delay > 0 ? Math.min(delay, MAX_QUEUED_DELAY_MS) : 0;
}

export function kdsBackoffMs(attempts: number): number {
  return Math.min(KDS_MAX_BACKOFF_MS, 1000 * 2 ** clamp(attempts, 0, 15));
}

/** Tells which messages came before: most travel over both paths. */
export function createRepeatFilter(capacity = 500): (message: Pick<KdsIncoming, 'msgId'>) => boolean {
  const seen = new Set<string>();
  return ({ msgId }) => {
    if (seen.has(msgId)) return true;
    if (msgId) seen.add(msgId);
    if (seen.size > capacity) seen.delete(seen.values().next().value ?? '');
    return false;
  };
}
