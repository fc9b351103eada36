import * as v from 'valibot';
import { isIpv4Address } from '@/core/subnet';
import { KDS_PORT, readerOf } from './protocol';
import { TICKET_STATUSES } from './ticketStates';

// Bodies come from other devices. What a receiver needs must be there; what it can do without falls back.

export const KDS_ROLES = ['prep', 'expo', 'pickup'] as const;

const id = v.pipe(v.string(), v.nonEmpty());
const text = v.fallback(v.string(), '');
const texts = v.fallback(v.array(v.string()), []);
const flag = v.fallback(v.boolean(), false);
const time = v.pipe(
  v.string(),
  v.check((at) => !Number.isNaN(Date.parse(at))),
);

const ScreenSchema = v.object({
  kdsId: id,
  name: text,
  stations: texts,
  role: v.fallback(v.picklist(KDS_ROLES), 'prep'),
  /** Only in the welcome to a pairing code. */
  token: text,
  /** Only in the answer to a challenge; an older screen gives neither. */
  nonce: text,
  proof: text,
});
/** "info" and "welcome". */
export const readScreen = readerOf(ScreenSchema);
export type KdsScreenInfo = v.InferOutput<typeof ScreenSchema>;

/** A till adds these to learn whether it is its screen that answers. */
export const readChallenge = readerOf(v.object({ posDeviceId: id, nonce: id }));

const HelloSchema = v.object({
  posDeviceId: id,
  posName: text,
  protocol: v.fallback(v.optional(v.object({ min: v.number(), max: v.number() })), undefined),
  // One of these: the answer to this screen's challenge, an older terminal's token, or what was typed to pair.
  proof: text,
  token: text,
  pairCode: text,
});
export const readHello = readerOf(HelloSchema);
export type KdsHello = v.InferOutput<typeof HelloSchema>;

const readDenial = readerOf(v.object({ reason: id }));
export const denialReason = (body: unknown) => readDenial(body)?.reason ?? 'denied';

const readPing = readerOf(v.object({ pingId: v.string() }));
export const pingIdOf = (body: unknown) => readPing(body)?.pingId ?? '';

const AckSchema = v.object({ msgId: text, ticketId: text, rev: v.fallback(v.number(), 0), applied: flag });
export const readAck = readerOf(AckSchema);
export type KdsAck = v.InferOutput<typeof AckSchema>;

const StatusSchema = v.object({
  ticketId: id,
  transactionId: text,
  srev: v.fallback(v.number(), 0),
  status: v.picklist(TICKET_STATUSES),
  items: v.fallback(v.array(v.object({ lineId: v.string(), status: v.string(), at: v.fallback(v.null(), null) })), []),
  by: text,
  at: time,
});
export const readStatus = readerOf(StatusSchema);
/** One ticket as one screen holds it. */
export type KdsStatus = v.InferOutput<typeof StatusSchema>;

export const readSync = readerOf(
  v.object({
    revs: v.fallback(v.record(v.string(), v.number()), {}),
    statuses: v.fallback(v.array(v.unknown()), []),
  }),
);

const ProgressSchema = v.object({
  ticketId: id,
  transactionId: text,
  doneLines: texts,
  allReady: flag,
  readyForPickup: flag,
  at: text,
});
export const readProgress = readerOf(ProgressSchema);
export type KdsProgress = v.InferOutput<typeof ProgressSchema>;

const AvailabilitySchema = v.object({ itemId: id, name: text, soldOut: v.boolean(), by: text, at: text });
export const readAvailability = readerOf(AvailabilitySchema);
export type KdsAvailability = v.InferOutput<typeof AvailabilitySchema>;

const LanSchema = v.object({ ip: v.pipe(v.string(), v.check(isIpv4Address)), port: v.fallback(v.number(), KDS_PORT) });
const DeviceSchema = v.object({
  deviceId: id,
  kind: text,
  name: text,
  stations: texts,
  lan: v.fallback(v.optional(LanSchema), undefined),
});
export type KdsRelayDevice = v.InferOutput<typeof DeviceSchema>;

const readDevice = readerOf(DeviceSchema);
const readReply = readerOf(v.object({ ok: flag, error: text, devices: v.fallback(v.array(v.unknown()), []) }));

/** An answer of the relay, or its list of who is present. */
export function readRelayReply(payload: unknown): { ok: boolean; error: string; devices: KdsRelayDevice[] } {
  const { ok = false, error = '', devices = [] } = readReply(payload) ?? {};
  return { ok, error, devices: devices.flatMap((device) => readDevice(device) ?? []) };
}
