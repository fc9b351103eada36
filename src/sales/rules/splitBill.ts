import type { TransItemV2 } from '@/core/database';
import { splitLine } from './linePricing';
import { cartModifiersKey } from './modifiers';
import { sumQuantities } from './quantities';

/** Units of a bill's lines that its split parts have paid, by line id. */
export type PaidUnits = ReadonlyMap<string, number>;

export interface ChosenUnits {
  readonly id: string;
  readonly qty: number;
}

/** What two lines share when their units can stand for each other. */
const dishOf = ({ itemId, price, modifiers }: TransItemV2) =>
  JSON.stringify([itemId, price, cartModifiersKey(modifiers)]);

/** A discount may have divided the order since, and a note can have been changed. */
const isSameOrder = (partLine: TransItemV2, line: TransItemV2) =>
  dishOf(partLine) === dishOf(line) && partLine.startDatetime.getTime() === line.startDatetime.getTime();

/**
 * What was voided needs no payment, and what was ordered after this one is still to pay, also when it paid for a dish too
 * many.
 */
const isSameKind = (partLine: TransItemV2, line: TransItemV2) =>
  line.status !== 'Voided' &&
  line.startDatetime <= partLine.endDatetime &&
  dishOf(partLine) === dishOf(line) &&
  partLine.salesCategoryId === line.salesCategoryId &&
  partLine.itemDiscParam === line.itemDiscParam;

const RANKS: TransItemV2['status'][] = ['Unpaid', 'Paid', 'Transferred'];
const rankOf = ({ status }: TransItemV2) => (RANKS.includes(status) ? RANKS.indexOf(status) : RANKS.length);

/** Wherever and for whatever it is asked, a part has paid for the same one of several like dishes. */
const inOrderOfClaims = (a: TransItemV2, b: TransItemV2) =>
  rankOf(a) - rankOf(b) || a.startDatetime.getTime() - b.startDatetime.getTime() || (a.id < b.id ? -1 : 1);

/** What a part's line pays: the line that it names, and what is over the likeliest ones. */
const CLAIMS = [
  (partLine: TransItemV2, line: TransItemV2) => partLine.splitFromId === line.id,
  isSameOrder,
  isSameKind,
];

export function unitsLeft(line: ChosenUnits, paid: PaidUnits): number {
  return Math.max(0, sumQuantities(line.qty, -(paid.get(line.id) ?? 0)));
}

/** Units of a part's line, and the line that they pay, if there is one. */
interface PlacedUnits {
  partLine: TransItemV2;
  line?: TransItemV2;
  qty: number;
}

/**
 * Which lines a bill's parts have paid. They can have been lowered, divided or voided on another terminal meanwhile, and
 * parts of earlier releases name none.
 */
export function placePartUnits(lines: readonly TransItemV2[], partLines: readonly TransItemV2[]) {
  const paid = new Map<string, number>();
  const placed: PlacedUnits[] = [];
  const missing = partLines.map((partLine): PlacedUnits => ({ partLine, qty: partLine.qty }));
  const claimable = missing.length > 0 ? lines.toSorted(inOrderOfClaims) : [];
  for (const claims of CLAIMS) {
    for (const units of missing) {
      for (const line of claimable.filter((one) => units.qty > 0 && claims(units.partLine, one))) {
        const qty = Math.min(units.qty, unitsLeft(line, paid));
        if (qty <= 0) continue;
        paid.set(line.id, sumQuantities(paid.get(line.id) ?? 0, qty));
        placed.push({ partLine: units.partLine, line, qty });
        units.qty = sumQuantities(units.qty, -qty);
      }
    }
  }
  return { paid, placed: [...placed, ...missing.filter(({ qty }) => qty > 0)] };
}

export const paidUnitsOf = (lines: readonly TransItemV2[], partLines: readonly TransItemV2[]): PaidUnits =>
  placePartUnits(lines, partLines).paid;

/** The chosen units as priced lines, in the bill's order and never more than is left to pay. */
export function linesOfPart<Line extends Parameters<typeof splitLine>[0] & ChosenUnits>(
  lines: readonly Line[],
  selection: readonly ChosenUnits[],
  paid: PaidUnits,
) {
  return lines.flatMap((line) => {
    const qty = Math.min(selection.find(({ id }) => id === line.id)?.qty ?? 0, unitsLeft(line, paid));
    return qty > 0 ? [splitLine(line, paid.get(line.id) ?? 0, qty)] : [];
  });
}
