import type { TransItemV2 } from '@/core/database';
import type { CartLine } from '@/core/store';
import { type CartListRow, listRows } from '@/ordering/rules/cartRows';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { sumQuantities } from '@/sales/rules/quantities';

const lookOf = (row: CartListRow) =>
  JSON.stringify([row.itemId, row.noteRemarks ?? '', row.modifiers, row.salesCategoryId, row.price]);

function addUp(draft: CartListRow, sent: CartListRow): CartListRow {
  const itemDiscAmount = draft.itemDiscAmount + sent.itemDiscAmount;
  const sharesRate =
    [draft, sent].every(({ itemDiscFeat }) => itemDiscFeat === DISCOUNT.percentage) &&
    draft.itemDiscParam === sent.itemDiscParam;
  return {
    ...draft,
    qty: sumQuantities(draft.qty, sent.qty),
    subtotal: draft.subtotal + sent.subtotal,
    itemDiscAmount,
    ...(!sharesRate && { itemDiscFeat: DISCOUNT.amount, itemDiscParam: itemDiscAmount }),
  };
}

/** The bill as the guest reads it, oldest first: a sent line that looks like one in the cart is added to that. */
export function displayLines(cart: readonly CartLine[], sent: readonly TransItemV2[]): CartListRow[] {
  // While the cart is being submitted, its lines stand in both.
  const sentIds = new Set(sent.map(({ id }) => id));
  const rows = listRows(
    cart.filter(({ id }) => !sentIds.has(id)),
    sent,
  );
  const shown = new Map(rows.map((row) => [row.id, row]));
  const draftIds = new Map(rows.filter((row) => !row.isSent).map((row) => [lookOf(row), row.id]));
  for (const row of rows) {
    const draft = row.isSent && shown.get(draftIds.get(lookOf(row)) ?? '');
    if (!draft) continue;
    shown.set(draft.id, addUp(draft, row));
    shown.delete(row.id);
  }
  return [...shown.values()];
}
