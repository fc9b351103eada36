import type { TransItemV2 } from '@/core/database';
import type { CartLine } from '@/core/store';
import { sumQuantities } from '@/sales/rules/quantities';

/** A line as lists show it, from the cart or from a bill. */
export type CartListRow = ((TransItemV2 & { isSent: true }) | (CartLine & { isSent: false; currency?: undefined })) & {
  /** Milliseconds. */
  addedAt: number;
};

/** Lines never change in place, so an unchanged line keeps its row, and that row is not drawn again. */
const rows = new WeakMap<TransItemV2 | CartLine, CartListRow>();

function rowOf(line: TransItemV2 | CartLine, make: () => CartListRow): CartListRow {
  const row = rows.get(line) ?? make();
  rows.set(line, row);
  return row;
}

export const toCartListRow = (line: TransItemV2) =>
  rowOf(line, () => ({ ...line, isSent: true, addedAt: line.startDatetime.getTime() }));

const toDraftRow = (line: CartLine) =>
  rowOf(line, () => ({ ...line, isSent: false, addedAt: Date.parse(line.startDatetime) }));

/** Oldest first; at equal times the cart's lines come first. */
export function listRows(cart: readonly CartLine[], sent: readonly TransItemV2[]): CartListRow[] {
  return [...cart.map(toDraftRow), ...sent.map(toCartListRow)].sort((a, b) => a.addedAt - b.addedAt);
}

/** Rows name their sales category only when it is not the obvious one. */
export function showsSalesType(listed: readonly CartListRow[], selectedName: string): boolean {
  return listed.some((row) => row.salesCategoryName !== selectedName);
}

export const totalQuantity = (lines: readonly { qty: number }[]) => sumQuantities(...lines.map(({ qty }) => qty));

export const discountedSubtotal = (row: CartListRow) => row.subtotal - row.itemDiscAmount;

/** The cart line that was added or changed last. */
export function lastTouched(cart: readonly CartLine[]): CartLine | undefined {
  return cart.reduce<CartLine | undefined>(
    (latest, line) => (latest && latest.endDatetime > line.endDatetime ? latest : line),
    undefined,
  );
}

/** "Burger +2" for three lines; nothing for none. */
export function summarizeLines([first, ...others]: readonly { titleName: string }[]): string | undefined {
  return first && (others.length > 0 ? `${first.titleName} +${others.length}` : first.titleName);
}
