import type { ItemV2, TransItemV2 } from '@/core/database';
import type { CartLine } from '@/core/store';
import { splitLine, type TaxTerms, unitTotal } from '@/sales/rules/linePricing';
import { LONGEST_REMARK } from '@/sales/rules/remarks';

// What guests order from their phones comes in rows that a tampered page can fill as it likes. So such a line is held
// against the menu before it is cooked: a sane quantity and length, a dish that is sold here, and the menu's price.

export const GUEST_SOURCE = 'QR Ordering';

const MOST_UNITS = 999;
const MOST_MODIFIERS = 30;
const LONGEST_NAME = 80;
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

/** What the line comes to before taxes. */
export function costOf(line: Pick<TransItemV2, 'price' | 'modifiersSubtotal' | 'qty' | 'itemDiscAmount'>): number {
  return Math.max(0, Math.round(unitTotal(line) * line.qty - line.itemDiscAmount));
}

/** Guests' texts are cut to what a docket bears. */
export const withShortTexts = (line: TransItemV2): TransItemV2 => ({
  ...line,
  titleName: line.titleName.slice(0, LONGEST_NAME),
  salesCategoryName: line.salesCategoryName.slice(0, LONGEST_NAME),
  noteRemarks: line.noteRemarks.slice(0, LONGEST_REMARK),
  modifiers: line.modifiers.slice(0, MOST_MODIFIERS).map((name) => name.slice(0, LONGEST_NAME)),
});

/** The amounts are left out: a bill works them out anew. */
const taxTermsOf = ({ taxDtls }: { readonly taxDtls: readonly TaxTerms[] }) =>
  taxDtls
    .map(({ taxCode, taxRate, isInclusive, isAppliedToNett }) =>
      [taxCode, taxRate, isInclusive, isAppliedToNett].join(),
    )
    .toSorted()
    .join(' ');

/**
 * The guest's line under the name, price and taxes that the menu gives it. `menuLines` are those of the order types that
 * it can be of. A discount stands, and so does a price that the guest was shown, unless the menu asks for more: then
 * `isRaised` says so.
 */
export function onMenuTerms(line: TransItemV2, menuLines: readonly [CartLine, ...CartLine[]]) {
  const [first] = menuLines;
  const asked = unitTotal(line);
  const isRaised = asked < unitTotal(first) || asked > HIGHEST_PRICE;
  const { price, modifiersSubtotal, modifierDetails } = isRaised ? first : line;
  const { salesCategoryName } = first.salesCategoryId === line.salesCategoryId ? first : line;
  const named = { ...line, titleName: first.titleName, salesCategoryName, price, modifiersSubtotal, modifierDetails };

  const equallyTaxed = menuLines.find((menuLine) => taxTermsOf(menuLine) === taxTermsOf(line));
  const priced = splitLine({ ...named, taxDtls: (equallyTaxed ?? first).taxDtls }, 0, line.qty);
  // The ordering site may tax a line with or without its discount.
  const isTaxedInFull = line.taxDtls.every(
    ({ taxableAmt }) => taxableAmt >= costOf(priced) && taxableAmt <= priced.subtotal,
  );
  return { line: equallyTaxed && isTaxedInFull ? { ...priced, taxDtls: line.taxDtls } : priced, isRaised };
}

/** It stays on the bill as a voided line of nothing, so that no report counts what was made up. */
export const REFUSED = { status: 'Voided', qty: 0, subtotal: 0, itemDiscAmount: 0, taxDtls: [] } as const;
