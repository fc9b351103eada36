/*
 * Lets the user choose the table layout mode and shows, as plain information, how tables are
 * worded. The mode and the function that saves it come from useTableLayoutMode; while a save runs,
 * a spinner appears and the select is disabled.
 */
import { useTranslation } from 'react-i18next';
import { Spinner } from '@/components/indicators';
import { InfoRow, SettingSelectRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import type { TableLayoutType } from '@/core/database';
import { useTableLayoutMode } from '@/settings/hooks/useTableLayoutMode';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { TABLE_LAYOUT_LABELS } from '@/tables/rules/layoutLabels';

/** A floor plan is drawn and chosen in the back office; it is listed only while it is in force. */
const OFFERED_MODES: TableLayoutType[] = ['auto_table', 'normal_list'];

export function TableSettings() {
  const { t } = useTranslation();
  // The Set adds the current mode to the offered ones without repeating it: 'auto_table' gives two
  // options, a mode outside the list gives three. Without a POS the select stays disabled.
  const { mode, hasPos, isSaving, save } = useTableLayoutMode();
  const { isDefault, tableLabel } = useTableWording();
  // When isDefault is false, the first entry is false and filter(Boolean) drops it, so the
  // description joins two labels with one separator instead of three parts with two.
  const sample = [
    isDefault && t('displaySettings.tableWordingDefault'),
    tableLabel(true, '5'),
    tableLabel(false, '12'),
  ];
  return (
    <SettingsSection title={t('displaySettings.tableSettings')}>
      <SettingSelectRow
        wide
        faIcon="Armchair"
        title={t('displaySettings.tableLayoutMode')}
        accessory={isSaving && <Spinner />}
        placeholder={t('displaySettings.pleaseSelect')}
        options={[...new Set([...OFFERED_MODES, mode])].map((value) => ({
          value,
          label: t(TABLE_LAYOUT_LABELS[value]),
        }))}
        value={mode}
        disabled={!hasPos || isSaving}
        onChange={save}
      />
      <InfoRow
        faIcon="Tag"
        title={t('displaySettings.tableWording')}
        description={sample.filter(Boolean).join(' · ')}
      />
    </SettingsSection>
  );
}
