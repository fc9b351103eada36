/*
 * Reads the layout mode and numbering of the selected POS from the database and saves a new mode.
 * The shown mode comes from the live query and not from what was pressed, so it changes only when
 * the stored row does.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { resolveTableLayoutType, type TableLayoutType, tableModeOf, useQuery } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { saveTableLayoutMode } from '../operations/tableLayoutMode';

/** How the chosen POS shows and numbers its tables, live. */
export function useTableLayoutMode() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const posId = useAppSelector((state) => state.generalSetting.isSelected_POSID);
  // Without a matching row `pos` is undefined; `hasPos` tells the page so, while `mode` is still
  // resolved.
  const [pos] = useQuery((db) => tableModeOf(db, posId));
  const [isSaving, setSaving] = useState(false);

  async function save(mode: TableLayoutType) {
    setSaving(true);
    const outcome = await saveTableLayoutMode(terminal, mode);
    setSaving(false);
    // An outcome other than these two ends without a notice from here.
    if (outcome === 'saved') showNotice({ title: t('displaySettings.tableLayoutModeSaved'), alertType: 'success' });
    if (outcome === 'failed') showNotice({ title: t('displaySettings.tableLayoutModeSaveFailed'), alertType: 'error' });
  }

  return { mode: resolveTableLayoutType(pos), numbering: pos?.TblType, hasPos: pos !== undefined, isSaving, save };
}
