import type { TableLayoutType } from '@/core/database';
import { hasText, type TextKey, type Translate } from '@/resources/texts';

export const TABLE_LAYOUT_LABELS = {
  auto_table: 'displaySettings.tableLayoutModeAuto',
  normal_list: 'displaySettings.tableLayoutModeList',
  floor_plan: 'displaySettings.tableLayoutModeFloor',
} as const satisfies Record<TableLayoutType, TextKey>;

/** The back office's name for how tables are numbered, in the screen's language where it is a known one. */
export function wordTableNumbering(type: string, t: Translate): string {
  const key = `generalsSettings.tableNumbering${type}`;
  return hasText(key) ? t(key) : type;
}
