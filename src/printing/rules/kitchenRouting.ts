import type { DocketStatus, KpAssignV2, TableSlipStatus, TransItemV2 } from '@/core/database';
import type { Fate } from './printError';
import { SMALL_LABEL_ROLE } from './printerRoles';

/** What the kitchen's papers need of a line. */
export type KitchenLine = Pick<
  TransItemV2,
  'itemId' | 'titleName' | 'qty' | 'noteRemarks' | 'modifiers' | 'salesCategoryId' | 'salesCategoryName'
>;

/** Lines by kitchen-printer number, then by sales category id. */
export type KpGroups<Line = KitchenLine> = ReadonlyMap<number, ReadonlyMap<number, readonly Line[]>>;

export type KpAssignment = Pick<KpAssignV2, 'posId' | 'kpNo' | 'kpId'>;

export type { DocketStatus, TableSlipStatus };

/** Every walk over groups goes this way, whoever made them. */
export function inRisingOrder<Value>(map: ReadonlyMap<number, Value>): [number, Value][] {
  return [...map].sort(([a], [b]) => a - b);
}

export function groupLinesByKpNo<Line extends Pick<TransItemV2, 'itemId' | 'salesCategoryId'>>(
  lines: readonly Line[],
  kpListOf: (itemId: string) => readonly number[] | null | undefined,
): KpGroups<Line> {
  const groups = new Map<number, Map<number, Line[]>>();
  for (const line of lines) {
    for (const kpNo of new Set(kpListOf(line.itemId))) {
      if (kpNo === 0) continue;
      const categories = groups.get(kpNo) ?? new Map<number, Line[]>();
      categories.set(line.salesCategoryId, [...(categories.get(line.salesCategoryId) ?? []), line]);
      groups.set(kpNo, categories);
    }
  }
  return new Map(inRisingOrder(groups).map(([kpNo, categories]) => [kpNo, new Map(inRisingOrder(categories))]));
}

export const linesUnder = <Line>(groups: KpGroups<Line>, kpNo: number): Line[] =>
  [...(groups.get(kpNo)?.values() ?? [])].flat();

export function kpIdsForKpNo(kpNo: number, posId: string, assignments: readonly KpAssignment[]): string[] {
  return assignments.filter((row) => row.kpNo === kpNo && row.posId === posId && row.kpId).map(({ kpId }) => kpId);
}

/** The lines that a kitchen screen shows, each once, under the lowest of its numbers that the screen serves. */
export function linesForKdsDestination<Line>(
  kpGroups: KpGroups<Line>,
  destination: { logicalNames: readonly string[] },
  posId: string,
  assignments: readonly KpAssignment[],
  lineKey: (line: Line) => string,
): { line: Line; kpNo: number }[] {
  const found = new Map<string, { line: Line; kpNo: number }>();
  for (const [kpNo, categories] of inRisingOrder(kpGroups)) {
    if (!kpIdsForKpNo(kpNo, posId, assignments).some((id) => destination.logicalNames.includes(id))) continue;
    for (const line of inRisingOrder(categories).flatMap(([, lines]) => lines)) {
      if (!found.has(lineKey(line))) found.set(lineKey(line), { line, kpNo });
    }
  }
  return [...found.values()];
}

type KpOutcome = Fate | 'no printer';

export interface KitchenPrintResult {
  /** A number is "printed" as soon as one printer took it. */
  outcomes: Map<number, KpOutcome>;
  deliveries: readonly KitchenDelivery[];
}

/** One printer's paper. */
export interface KitchenDelivery {
  address: string;
  /** The kitchen-printer numbers that it carried, and the printer's roles that asked for them. */
  kpNos: readonly number[];
  roles: readonly string[];
  fate: Fate;
}

export function kitchenPrintResult(kpGroups: KpGroups, deliveries: readonly KitchenDelivery[]): KitchenPrintResult {
  const outcomeOf = (kpNo: number): KpOutcome => {
    const carrying = deliveries.filter(({ kpNos }) => kpNos.includes(kpNo));
    // The label printer gets every number, and may stand far from the cook whose own printer has failed.
    const dockets = carrying.filter(({ roles }) => !roles.includes(SMALL_LABEL_ROLE));
    const own = dockets.length > 0 ? dockets : carrying;
    if (own.length === 0) return 'no printer';
    return (['printed', 'unknown'] as const).find((fate) => own.some((each) => each.fate === fate)) ?? 'failed';
  };
  return { outcomes: new Map(inRisingOrder(kpGroups).map(([kpNo]) => [kpNo, outcomeOf(kpNo)])), deliveries };
}
