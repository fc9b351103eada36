import type { TableLayoutType } from '@/core/database';
import type { TextKey } from '@/resources/texts';

export const TABLE_LAYOUT_LABELS = {
  auto_table: 'displaySettings.tableLayoutModeAuto',
  normal_list: 'displaySettings.tableLayoutModeList',
  floor_plan: 'displaySettings.tableLayoutModeFloor',
} as const satisfies Record<TableLayoutType, TextKey>;
