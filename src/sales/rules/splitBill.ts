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
  JSON.stringify([
    line.itemId,
    line.price,
    line.salesCategoryId,
    line.itemDiscParam,
    line.noteRemarks,
    cartModifiersKey(line.modifiers),
  ]);

/** A part's line keeps the time at which its original was ordered, and that travels where `splitFromId` does not. */
export function isSameOrder(partLine: TransItemV2, line: TransItemV2): boolean {
  if (partLine.splitFromId === line.id) return true;
  const isSameDish = partLine.itemId === line.itemId && partLine.price === line.price;
  return isSameDish && partLine.startDatetime.getTime() === line.startDatetime.getTime();
}

/** The lines that a part's line may be paying, the likeliest first. A note can have been changed meanwhile. */
function candidatesFor(partLine: TransItemV2, lines: readonly TransItemV2[]): TransItemV2[] {
  const { noteRemarks } = partLine;
  const ofKind = lines.filter((line) => kindOf(line) === kindOf(partLine));
  const ofOrder = lines.filter(
    (line) => isSameOrder(partLine, line) && kindOf({ ...line, noteRemarks }) === kindOf(partLine),
  );
  return [...new Set([...ofOrder.filter((line) => ofKind.includes(line)), ...ofOrder, ...ofKind])];
}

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
    for (const line of candidatesFor(partLine, lines)) {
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
