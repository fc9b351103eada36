import type { ItemV2, TransItemV2 } from '@/core/database';
import type { CartLine } from '@/core/store';
import { NO_ITEM_DISCOUNT, repriceLine, unitTotal } from '@/sales/rules/linePricing';

// What guests order from their phones comes in rows that a tampered page can fill as it likes. Such a line is held
// against the menu before it is cooked, as staff's own lines are made from the menu.

export const GUEST_SOURCE = 'QR Ordering';

const MOST_UNITS = 999;
/** In minor units, and more than any dish costs. With larger ones a bill could no longer be added up. */
const HIGHEST_PRICE = 1e10;

/** Whether any dish can be ordered like that. */
export const isOrderable = ({ qty }: Pick<TransItemV2, 'qty'>) => qty > 0 && qty <= MOST_UNITS;

export type OfferedItem = Pick<ItemV2, 'price' | 'isOpenItem' | 'isOpenQuantity' | 'assignedOutletId'>;

/** Whether this outlet sells the dish in such a quantity, without staff who key in what it costs. */
export function isSoldHere(item: OfferedItem, qty: number, outletId: string): boolean {
  const isOffered = item.assignedOutletId.length === 0 || item.assignedOutletId.includes(outletId);
  const hasPrice = !item.isOpenItem || item.price > 0;
  return isOffered && hasPrice && (item.isOpenQuantity || Number.isInteger(qty));
}

/** What the line comes to before taxes, as its row has it. */
export function askedFor(line: Pick<TransItemV2, 'price' | 'modifiersSubtotal' | 'qty' | 'itemDiscAmount'>): number {
  return Math.max(0, Math.round(unitTotal(line) * line.qty - line.itemDiscAmount));
}

type TaxedLine = Pick<TransItemV2, 'taxDtls'>;

/** The amounts are left out: a bill works them out anew. */
const taxTermsOf = ({ taxDtls }: TaxedLine) =>
  JSON.stringify(
    taxDtls.map((tax) => [tax.taxCode, tax.taxRate, tax.taxableAmt, tax.isInclusive, tax.isAppliedToNett]),
  );

/**
 * The guest's line under the name and taxes that the menu gives it. The price stays as the guest was shown it, unless
 * the menu asks for more: then `isRaised` says so.
 */
export function onMenuTerms(line: TransItemV2, menuLine: CartLine): { line: TransItemV2; isRaised: boolean } {
  const asked = unitTotal(line);
  const isRaised = line.itemDiscAmount > 0 || asked < unitTotal(menuLine) || asked > HIGHEST_PRICE;
  const { price, modifiersSubtotal, modifierDetails } = isRaised ? menuLine : line;
  const { titleName, salesCategoryId, salesCategoryName, taxDtls } = menuLine;
  const named = { ...line, titleName, salesCategoryId, salesCategoryName };
  const terms = { price, modifiersSubtotal, modifierDetails, taxDtls, ...NO_ITEM_DISCOUNT };
  const priced = repriceLine({ ...named, ...terms }, { qty: line.qty });
  return { line: taxTermsOf(priced) === taxTermsOf(line) ? { ...priced, taxDtls: line.taxDtls } : priced, isRaised };
}

/** It stays on the bill as a voided line of nothing, so that no report counts what was made up. */
export const REFUSED = { status: 'Voided', qty: 0, subtotal: 0, itemDiscAmount: 0, taxDtls: [] } as const;
