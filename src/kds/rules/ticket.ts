import * as v from 'valibot';
import { parseJson } from '@/core/json';
import { readerOf } from './protocol';

// Some programs write null for what is absent.
const text = v.nullish(v.string(), '');
const flag = v.nullish(v.boolean(), false);
const texts = v.nullish(v.array(v.string()), []);

const ItemSchema = v.object({
  lineId: v.string(),
  /** Sample dishes have none. */
  itemId: v.fallback(v.optional(v.string()), undefined),
  name: v.string(),
  secondaryName: text,
  qty: v.number(),
  modifiers: v.nullish(v.array(v.object({ name: v.string() })), []),
  note: text,
  kpNo: v.nullish(v.number(), 0),
  voided: flag,
  /** Which of "qty", "note" and "modifiers" changed after the first send. */
  changed: texts,
  course: v.fallback(v.null(), null),
  prepTimeSec: v.nullish(v.number(), null),
});

const TicketSchema = v.object({
  ticketId: v.pipe(v.string(), v.nonEmpty()),
  rev: v.pipe(v.number(), v.safeInteger()),
  source: v.nullish(v.object({ posId: text, deviceName: text }), {}),
  stations: texts,
  order: v.object({
    transactionId: text,
    receiptNo: text,
    label: text,
    type: v.nullish(v.string(), 'other'),
    tableName: text,
    headCount: v.nullish(v.number(), 0),
    operator: text,
    remark: text,
    createdAt: text,
  }),
  items: v.array(ItemSchema),
  flags: v.nullish(v.object({ isTest: flag, isAddOn: flag, rush: flag }), {}),
  ext: v.nullish(
    v.object({
      role: v.fallback(v.optional(v.string()), undefined),
      orderVoided: v.fallback(v.optional(v.boolean()), undefined),
      autoBump: v.fallback(v.optional(v.boolean()), undefined),
    }),
    {},
  ),
});

/** What one screen is to show of one submit. */
export type KdsTicket = v.InferOutput<typeof TicketSchema>;
export type KdsTicketItem = v.InferOutput<typeof ItemSchema>;

export const readTicket = readerOf(TicketSchema);

const parsed = new WeakMap<object, KdsTicket | undefined>();

/** Records are snapshots, so each is parsed once. */
export function readTicketPayload(record: { readonly payload: string }): KdsTicket | undefined {
  if (!parsed.has(record)) parsed.set(record, readTicket(parseJson(record.payload)));
  return parsed.get(record);
}

export const lineIdsOf = (record: { readonly payload: string }) =>
  readTicketPayload(record)?.items.map(({ lineId }) => lineId) ?? [];

/** What is still to be cooked or served. */
export function liveItemsOf(ticket: KdsTicket | undefined): KdsTicketItem[] {
  return !ticket || ticket.ext.orderVoided ? [] : ticket.items.filter(({ voided }) => !voided);
}

/** By line id. */
type LineStatuses = Record<string, 'done' | 'pending' | 'voided'>;

const readStatuses = readerOf(v.record(v.string(), v.string()));
export const parseLineStatuses = (json: string): LineStatuses => (readStatuses(parseJson(json)) ?? {}) as LineStatuses;

export function stringifyLineStatuses(items: readonly { lineId: string; status: string }[]): string {
  return JSON.stringify(Object.fromEntries(items.map(({ lineId, status }) => [lineId, status])));
}

/** FNV-1a over UTF-16 code units. */
function hashOf(text: string): string {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  return (hash >>> 0).toString(16).padStart(8, '0');
}

/** The same lines for the same stations have the same id, on whichever screen. */
export function makeTicketId(transactionId: string, lineIds: readonly string[], stations: readonly string[]): string {
  return [transactionId, hashOf(lineIds.toSorted().join('|')), stations.toSorted().join('+')].join(':');
}
