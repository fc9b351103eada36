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

const kindOf = (line: TransItemV2) =>
  JSON.stringify([line.itemId, line.price, line.itemDiscParam, line.noteRemarks, cartModifiersKey(line.modifiers)]);

export function unitsLeft(line: ChosenUnits, paid: PaidUnits): number {
  return Math.max(0, sumQuantities(line.qty, -(paid.get(line.id) ?? 0)));
}

/** A part paid on another terminal arrives without `splitFromId`: its units go to the lines of the same kind. */
export function paidUnitsOf(lines: readonly TransItemV2[], partLines: readonly TransItemV2[]): PaidUnits {
  const paid = new Map<string, number>();
  const pay = (id: string, qty: number) => paid.set(id, sumQuantities(paid.get(id) ?? 0, qty));
  for (const { splitFromId, qty } of partLines) if (splitFromId) pay(splitFromId, qty);

  for (const partLine of partLines.filter(({ splitFromId }) => !splitFromId)) {
    let unplaced = partLine.qty;
    for (const line of lines.filter((candidate) => kindOf(candidate) === kindOf(partLine))) {
      const qty = Math.min(unplaced, unitsLeft(line, paid));
      if (qty > 0) pay(line.id, qty);
      unplaced = sumQuantities(unplaced, -qty);
    }
  }
  return paid;
}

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
