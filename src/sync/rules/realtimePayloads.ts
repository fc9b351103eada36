import * as v from 'valibot';
import type { Translate } from '@/resources/texts';
import { LONGEST_REMARK } from '@/sales/rules/remarks';

/** Notices about one bill come in bursts, one for each line and each terminal: this long a pause ends a burst. */
export const QUIET_MS = 500;

// Payloads come from other programs. A field of the wrong kind counts as absent.

const text = v.fallback(v.pipe(v.string(), v.trim()), '');
/** For a banner, which nobody's page may fill with a novel. */
const shortText = v.pipe(
  text,
  v.transform((value) => value.slice(0, LONGEST_REMARK)),
);
const id = v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String), v.trim()), '');

/** One value or a list of them, as the distinct texts that are not blank. */
const oneOrMany = (entry: typeof id | typeof text) =>
  v.pipe(
    v.optional(v.unknown(), null),
    v.transform((value) => [...new Set([value].flat().map((one) => v.parse(entry, one)))].filter(Boolean)),
  );

function reader<Entries extends v.ObjectEntries>(entries: Entries) {
  const shape = v.object(entries);
  return (payload: unknown) => v.parse(shape, typeof payload === 'object' && payload !== null ? payload : {});
}

export const readSender = reader({ senderId: text });

export const readBillNotice = reader({ transactionId: oneOrMany(id), tableName: text });

export const readJournalNotice = reader({ membershipTransactionIds: oneOrMany(id) });

export const readDataNotice = reader({
  dbTable: v.pipe(
    oneOrMany(text),
    v.transform((names) => [...new Set(names.flatMap((name) => name.split(',').map((part) => part.trim())))]),
    v.filterItems(Boolean),
  ),
  id: text,
  outlet_ids: oneOrMany(text),
});

export const readQrOrder = reader({
  transactionId: id,
  itemIds: v.fallback(v.pipe(v.array(id), v.filterItems(Boolean)), []),
  outletName: shortText,
  tableName: id,
  receiptNo: shortText,
  title: shortText,
  body: shortText,
});
export type QrOrder = ReturnType<typeof readQrOrder>;

/** The banner for a QR order: the sender's own words, else what is known of the order. */
export function describeQrOrder(order: QrOrder, tableWord: string, t: Translate) {
  const { outletName, tableName, receiptNo, itemIds } = order;
  const parts = [
    outletName && `${t('till.outlet')}: ${outletName}`,
    tableName && `${tableWord}: ${tableName}`,
    t('notifier.itemCount', { count: itemIds.length }),
  ];
  return {
    title: order.title || t('notifier.newQrOrder', { receiptNo }).trim(),
    description: order.body || parts.filter(Boolean).join(' • '),
  };
}
