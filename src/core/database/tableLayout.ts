/*
 * Turns the table settings of a POS into one of three layouts. The auto-table check goes through
 * the resolver, so the two cannot disagree, and both take null or undefined settings.
 */
import type { DatabaseReader } from './database';
import { posDetailsOf } from './links';
import type { PosDetailsV2 } from './records/outlet';

export const TABLE_LAYOUT_AUTO_TABLE = 'auto_table';
export const TABLE_LAYOUT_NORMAL_LIST = 'normal_list';
export const TABLE_LAYOUT_FLOOR_PLAN = 'floor_plan';

const LAYOUT_TYPES = [TABLE_LAYOUT_AUTO_TABLE, TABLE_LAYOUT_FLOOR_PLAN, TABLE_LAYOUT_NORMAL_LIST] as const;

export type TableLayoutType = (typeof LAYOUT_TYPES)[number];

type Pos = Pick<PosDetailsV2, 'TblLayoutType' | 'TblAutoOnly'> | null | undefined;

export function resolveTableLayoutType(pos: Pos): TableLayoutType {
  // Only an exact match counts. For '' or 'grid' this is undefined, and the flag decides: true
  // gives 'auto_table', false or missing gives 'normal_list'.
  const named = LAYOUT_TYPES.find((type) => type === pos?.TblLayoutType);
  return named ?? (pos?.TblAutoOnly ? TABLE_LAYOUT_AUTO_TABLE : TABLE_LAYOUT_NORMAL_LIST);
}

export function isAutoTableLayout(pos: Pos): boolean {
  return resolveTableLayoutType(pos) === TABLE_LAYOUT_AUTO_TABLE;
}

/** What a POS says of how its tables are shown and numbered. */
export const tableModeOf = (db: DatabaseReader, posId: string) =>
  posDetailsOf(db, posId).select(['TblType', 'TblLayoutType', 'TblAutoOnly']);
