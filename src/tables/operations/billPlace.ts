/*
 * Words a bill's place outside React. Wording and language are read at the time of the call, so a
 * string made earlier doesn't follow a later change.
 */
import type { TransactionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { parseTableWording } from '../rules/parseTableWording';
import { tableWordingText } from '../rules/tableLabels';

/** How staff call the bill's table or its order number. Screens use `useTableWording`. */
export function wordBillPlace(
  { store }: Pick<Terminal, 'store'>,
  { isAutoTable, tableName }: Pick<TransactionV2, 'isAutoTable' | 'tableName'>,
): string {
  const wording = parseTableWording(store.getState().displaySettings.activeTableWording);
  const defaults = { table: i18n.t('transaction.table'), openNo: i18n.t('transaction.tableNo') };
  // `isAutoTable` is turned round: an auto-numbered order is not a fixed table, and a bill without
  // the flag counts as one.
  return tableWordingText({ wording, language: i18n.language, fixed: !isAutoTable, number: tableName, defaults });
}
