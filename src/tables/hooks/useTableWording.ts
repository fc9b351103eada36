/*
 * Connects the wording rules to React. One hook builds label functions from the active wording in
 * the store, the other parses what the selected outlet's record holds, whether or not it is active
 * yet.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useRecord } from '@/core/database';
import { type TableWording, useAppSelector } from '@/core/store';
import { isDefaultTableWording, parseTableWording } from '../rules/parseTableWording';
import { tableWordingRow, tableWordingText } from '../rules/tableLabels';

/** Labels of tables (`fixed`) and auto-numbered orders in the active wording and the screen's language. */
export function useTableWording() {
  const activeWording = useAppSelector((state) => state.displaySettings.activeTableWording);
  const { t, i18n } = useTranslation();
  const { language } = i18n;

  // Callers get the same functions until the wording, the language or the translator changes.
  return useMemo(() => {
    const wording = parseTableWording(activeWording);
    const defaults = { table: t('transaction.table'), openNo: t('transaction.tableNo') };
    return {
      wording,
      isDefault: isDefaultTableWording(wording),
      // Without a wording of its own, English gives "Table 5" for a fixed 5 and "No. 12" for an
      // order 12.
      tableLabel: (fixed: boolean, number: string) => tableWordingText({ wording, language, fixed, number, defaults }),
      tableLabelRow: (fixed: boolean, number: string) =>
        tableWordingRow({ wording, language, fixed, number, defaults }),
    };
  }, [activeWording, language, t]);
}

/**
 * The wording on the selected outlet's record, live.
 * @public
 */
export function useOutletTableWording(): TableWording {
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  // Without a record this is undefined, which `parseTableWording` receives like any stored value.
  const stored = useRecord('OutletV2', outletId, ['tableWording'])?.tableWording;
  return useMemo(() => parseTableWording(stored), [stored]);
}
