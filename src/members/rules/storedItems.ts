import dayjs from 'dayjs';
import * as v from 'valibot';
import type { MemberStoredItem } from '@/core/store';
import { daysFromNow } from './dates';

const SHOWN_MONTHS_AFTER_EXPIRY = 3;

const isoTime = v.pipe(
  v.string(),
  v.transform((text) => new Date(text)),
  v.date(),
  v.transform((time) => time.toISOString()),
);

const storedItem = v.object({
  itemId: v.pipe(v.union([v.string(), v.number()]), v.transform(String)),
  itemName: v.fallback(v.string(), ''),
  qty: v.number(),
  expiryDate: v.fallback(v.nullable(isoTime), null),
});

/** The list is untyped, here and in the back end. What is no stored item is left out. */
export function readStoredItems(entries: readonly unknown[]): MemberStoredItem[] {
  return entries.flatMap((entry) => {
    const read = v.safeParse(storedItem, entry);
    return read.success ? [read.output] : [];
  });
}

export const qtyStored = (items: readonly MemberStoredItem[], id: string) =>
  items.find(({ itemId }) => itemId === id)?.qty ?? 0;

/**
 * Adds `change.qty`, which may be negative. An item that is held already keeps its name and its expiry, unless that
 * has passed: a deposit then brings its own, or it could never be fetched.
 */
export function withQtyChanged(items: readonly MemberStoredItem[], change: MemberStoredItem, now: Date) {
  function added(held: MemberStoredItem): MemberStoredItem {
    const { expiryDate } = change.qty > 0 && hasExpired(held, now) ? change : held;
    return { ...held, qty: held.qty + change.qty, expiryDate };
  }
  const isHeld = ({ itemId }: MemberStoredItem) => itemId === change.itemId;
  const changed = items.some(isHeld) ? items.map((item) => (isHeld(item) ? added(item) : item)) : [...items, change];
  return changed.filter(({ qty }) => qty > 0);
}

/** What `withQtyChanged` needs to get from one list to the other. */
export function qtyChanges(from: readonly MemberStoredItem[], to: readonly MemberStoredItem[]): MemberStoredItem[] {
  const gone = from.filter(({ itemId }) => qtyStored(to, itemId) === 0);
  return [...to, ...gone]
    .map((item) => ({ ...item, qty: qtyStored(to, item.itemId) - qtyStored(from, item.itemId) }))
    .filter(({ qty }) => qty !== 0);
}

export const hasExpired = ({ expiryDate }: MemberStoredItem, now: Date) =>
  expiryDate !== null && now > new Date(expiryDate);

export const isOnProfile = (item: MemberStoredItem, now: Date) =>
  !hasExpired(item, dayjs(now).subtract(SHOWN_MONTHS_AFTER_EXPIRY, 'month').toDate());

export const expiryOfDeposit = (days: number, now: Date) => (days > 0 ? daysFromNow(days, now).toISOString() : null);
