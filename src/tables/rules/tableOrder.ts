/*
 * Puts tables and bills in order for the grid and for the choices of a move or merge. The grid's
 * name order splits a name into letters and digits and compares these in turn; the orders by held
 * tables use start times for the taken ones and names for the free ones. The input arrays are left
 * unchanged, but an unknown method returns the given array itself, not a copy.
 */
import type { TableV2, TransactionV2 } from '@/core/database';
import { parseAutoTableNumber } from '@/sales/rules/autoTableNumbers';

/** What `tableSortMethodID` holds. Any other value leaves the order of the database. */
export const TABLE_SORT = { byName: 1, byNameDescending: 2, heldFirst: 3, heldLast: 4 } as const;

type Named = Pick<TableV2, 'titleName'>;
type Started = Pick<TransactionV2, 'startDatetime'>;

const compareTexts = new Intl.Collator().compare;
const compareLoosely = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;

/**
 * "10" gives rank 0 and number 10, "b10" rank 1 with text "B" and number 10. "9a", "Table 2" and
 * an empty name do not match and get rank 2, compared by their whole text.
 */
function nameParts(name: string) {
  const [, letters, digits] = /^([A-Za-z]*)(\d+)$/.exec(name) ?? [];
  if (!digits) return { rank: 2, text: name.toUpperCase(), number: 0 };
  return { rank: letters ? 1 : 0, text: letters?.toUpperCase() ?? '', number: Number(digits) };
}

/** The grid's order: plain numbers, then names like "A1", then all others. */
function compareTableNames(a: Named, b: Named): number {
  const [first, second] = [nameParts(a.titleName), nameParts(b.titleName)];
  // A difference of 0 passes on to the next key, so the number decides only between equal letters:
  // "A2" before "A10".
  return first.rank - second.rank || compareTexts(first.text, second.text) || first.number - second.number;
}

/**
 * Parsing stops at the first character that is no digit, so "9a" counts as 9. Names that start
 * otherwise share the largest value and come last, where their difference of 0 leaves the order to
 * compareTableNames.
 */
function leadingNumber({ titleName }: Named): number {
  return /^\d/.test(titleName) ? Number.parseInt(titleName, 10) : Number.MAX_VALUE;
}

const byLeadingNumber = (a: Named, b: Named) => leadingNumber(a) - leadingNumber(b) || compareTableNames(a, b);
const startOf = (bill: Started | undefined) => bill?.startDatetime.getTime() ?? 0;

export function sortTables<Table extends Named & Pick<TableV2, 'tableId'>>(
  tables: readonly Table[],
  held: ReadonlyMap<string, readonly Started[]>,
  method: number,
): readonly Table[] {
  if (method === TABLE_SORT.byName) return tables.toSorted(compareTableNames);
  // Swapping the arguments, rather than reversing the result, keeps tables with equal names in
  // their given order.
  if (method === TABLE_SORT.byNameDescending) return tables.toSorted((a, b) => compareTableNames(b, a));
  if (method !== TABLE_SORT.heldFirst && method !== TABLE_SORT.heldLast) return tables;

  // The filter has already made a new array, so sorting in place does not touch the caller's
  // tables.
  const free = tables.filter(({ tableId }) => !held.has(tableId)).sort(byLeadingNumber);
  // Only the first bill of each table counts, so the lists in "held" must start with the bill that
  // should place the table. The longest held comes first whether the group stands before or after
  // the free tables.
  const taken = tables
    .filter(({ tableId }) => held.has(tableId))
    .sort((a, b) => startOf(held.get(a.tableId)?.[0]) - startOf(held.get(b.tableId)?.[0]));
  return method === TABLE_SORT.heldFirst ? [...taken, ...free] : [...free, ...taken];
}

/** Unlike among tables, "held first" puts the newest bill first. */
export function sortAutoBills<Bill extends Started & Pick<TransactionV2, 'tableName'>>(
  bills: readonly Bill[],
  method: number,
): readonly Bill[] {
  const numberOf = ({ tableName }: Bill) => parseAutoTableNumber(tableName);
  switch (method) {
    case TABLE_SORT.byName:
      return bills.toSorted((a, b) => numberOf(a) - numberOf(b));
    case TABLE_SORT.byNameDescending:
      return bills.toSorted((a, b) => numberOf(b) - numberOf(a));
    case TABLE_SORT.heldFirst:
      return bills.toSorted((a, b) => startOf(b) - startOf(a));
    case TABLE_SORT.heldLast:
      return bills.toSorted((a, b) => startOf(a) - startOf(b));
    default:
      return bills;
  }
}

/** The order in which tables are offered for a move or a merge: "Table 2" before "Table 10". */
export function sortTableChoices<Table extends Named>(tables: readonly Table[]): readonly Table[] {
  // Digits within the names compare as numbers, and case and accents are ignored. Names that
  // differ only in these keep their given order.
  return tables.toSorted((a, b) => compareLoosely(a.titleName, b.titleName));
}
