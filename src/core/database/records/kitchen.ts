import { bool, date, int, oneOf, optional, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

export type KdsTicketStatus = 'new' | 'in_progress' | 'ready' | 'served' | 'voided';

/** One ticket on its way to one kitchen screen. `payload`, `printInput` and `kdsItemStatus` are JSON texts. */
export const KdsOutboxV2 = recordType({
  key: 'id',
  properties: {
    /** `kdsId` and `ticketId`, joined by "|". */
    id: text,
    kdsId: text,
    ticketId: text,
    transactionId: withDefault(text, ''),
    /** The bill that its dishes are on since a merge or the like; "" while that is still the first one. */
    foundOn: withDefault(text, ''),
    rev: withDefault(int, 1),
    payload: text,
    printInput: withDefault(text, ''),
    createdAt: date,
    updatedAt: date,
    attempts: withDefault(int, 0),
    nextAttemptAt: date,
    /** None while the current revision is pending. */
    ackedAt: optional(date),
    /** The screen is known to hold some revision of it. */
    isOnScreen: withDefault(bool, false),
    ackedVia: withDefault(text, ''),
    ackMs: withDefault(int, 0),
    fallbackSeconds: withDefault(int, 0),
    fallbackPrintedAt: optional(date),
    isTest: withDefault(bool, false),
    role: withDefault(text, 'prep'),
    /** Empty until the screen reports one. */
    kdsStatus: withDefault(oneOf<KdsTicketStatus | ''>(), ''),
    kdsStatusAt: optional(date),
    kdsItemStatus: withDefault(text, '{}'),
    readyAlerted: withDefault(bool, false),
  },
  indexes: [{ on: ['kdsId'] }, { on: ['transactionId'] }, { on: ['nextAttemptAt'], where: 'ackedAt == nil' }],
});
export type KdsOutboxV2 = RecordOf<typeof KdsOutboxV2>;

/** A ticket that this kitchen screen holds. `payload`, `itemStatus` and `remoteDone` are JSON texts. */
export const KdsTicketV2 = recordType({
  key: 'ticketId',
  properties: {
    ticketId: text,
    rev: withDefault(int, 1),
    payload: text,
    status: withDefault(oneOf<KdsTicketStatus>(), 'new'),
    /** Counts the status changes made on this screen. */
    srev: withDefault(int, 0),
    itemStatus: withDefault(text, '{}'),
    receivedAt: date,
    startedAt: optional(date),
    readyAt: optional(date),
    servedAt: optional(date),
    sourceDeviceId: withDefault(text, ''),
    firstPath: withDefault(text, ''),
    isTest: withDefault(bool, false),
    isDemo: withDefault(bool, false),
    remoteDone: withDefault(text, '[]'),
    remoteReady: withDefault(bool, false),
    uploadedAt: optional(date),
    statusAt: optional(date),
    /** Never sent. When `remoteReady` became true. */
    remoteReadyAt: optional(date),
  },
  indexes: [{ on: ['status', 'readyAt'] }, { on: ['readyAt'] }],
});
export type KdsTicketV2 = RecordOf<typeof KdsTicketV2>;

/** Never sent as such. The kitchen has marked an item, and the back end does not know yet. */
export const SoldOutMark = recordType({
  key: 'itemId',
  properties: { itemId: text, soldOut: bool },
  unsent: {},
});
