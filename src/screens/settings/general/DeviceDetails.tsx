/*
 * Renders the device section of the general settings, where rows that only inform stand beside
 * controls that change how the device works. Till, attendance and table mode are shown for reading
 * only. Changing the POS or quick service goes through operations that need the terminal and run
 * inside attempt, while the remaining switches dispatch straight to the store. Quick service and
 * the table mode together decide whether the daily numbering switch appears and how it is worded.
 */
import { useTranslation } from 'react-i18next';
import { InfoRow, SettingSelectRow, SettingSwitchRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import { useQuery, useRecord } from '@/core/database';
import { showNotice } from '@/core/notices';
import {
  ENABLE_AUTOTABLE_DAILY_SEQUENCE,
  ENABLE_ITEM_DETAILS_ON_LONG_PRESS,
  useAppDispatch,
  useAppSelector,
} from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { attempt } from '@/sales/hooks/attempt';
import { posChoices } from '@/session/operations/workplace';
import { useTableLayoutMode } from '@/settings/hooks/useTableLayoutMode';
import { switchPos, switchQuickService } from '@/settings/operations/modes';
import { TABLE_LAYOUT_LABELS, wordTableNumbering } from '@/tables/rules/layoutLabels';
import { useTillLock } from '@/till/hooks/useTillLock';

function TillStatus() {
  const { t } = useTranslation();
  const { enabled, locked, context } = useTillLock();
  // Worded on each render, but shown only when the till setting is enabled; otherwise the
  // description is the help text for the off state.
  const state = t(locked ? 'till.settingOnClosed' : 'till.settingOnOpen', { till: context.posTitle });
  return (
    <InfoRow
      faIcon="Vault"
      title={`${t('till.settingTitle')}: ${t(enabled ? 'till.settingOn' : 'till.settingOff')}`}
      description={enabled ? state : t('till.settingOffHelp')}
    />
  );
}

function AttendanceStatus() {
  const { t } = useTranslation();
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  // If no outlet record is found, the optional chain gives undefined, and the row reads as off.
  const isOn = useRecord('OutletV2', outletId, ['isEnableAttendance'])?.isEnableAttendance;
  return (
    <InfoRow
      faIcon="Clock"
      title={`${t('attendance.title')}: ${t(isOn ? 'attendance.settingOn' : 'attendance.settingOff')}`}
      description={t(isOn ? 'attendance.settingOnHelp' : 'attendance.settingOffHelp')}
    />
  );
}

function PosChoice() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const posId = useAppSelector((state) => state.generalSetting.isSelected_POSID);
  // Each label joins id and title, so a POSID of 'A1' titled 'Counter' is listed as 'A1 Counter',
  // and two POS with the same title can still be told apart.
  const options = useQuery(posChoices).map(({ POSID, POSTitle }) => ({ value: POSID, label: `${POSID} ${POSTitle}` }));

  // A falsy result from switchPos means the switch did not happen, and the user is told so with
  // the warning about closing tables. The select takes its value from the store rather than from
  // chosenId, so it follows the POS that is really selected.
  function choose(chosenId: string) {
    if (!switchPos(terminal, chosenId))
      showNotice({ title: t('generalsSettings.closeTableWarning'), alertType: 'error' });
  }

  return (
    <SettingSelectRow
      faIcon="Laptop"
      title="POS ID"
      placeholder={t('displaySettings.pleaseSelect')}
      options={options}
      value={posId}
      onChange={(chosenId) => attempt(() => choose(chosenId))}
    />
  );
}

export function DeviceDetails() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const dispatch = useAppDispatch();
  const settings = useAppSelector((state) => state.generalSetting);
  // Quick service wins over the table mode when the daily numbering switch is worded: with both
  // quick service and 'auto_table' active, the quick service texts are used. Both wordings control
  // the same stored flag, isEnabled_autoTableDailySequence, so turning it on in one mode leaves it
  // on in the other.
  const isQuick = settings.isEnabled_quickServiceMode;
  // When there is no numbering, the title ends after the mode label; otherwise the wording of the
  // numbering follows in brackets.
  const { mode, numbering } = useTableLayoutMode();
  return (
    <SettingsSection title={t('generalsSettings.deviceDetails')}>
      <TillStatus />
      <AttendanceStatus />
      <PosChoice />
      <InfoRow
        faIcon="Armchair"
        title={`${t('generalsSettings.tableMode')}: ${t(TABLE_LAYOUT_LABELS[mode])}${numbering ? ` (${wordTableNumbering(numbering, t)})` : ''}`}
        description={t('generalsSettings.tableModeDescription')}
      />
      <SettingSwitchRow
        faIcon="Store"
        title={t('quickService.title')}
        description={t('quickService.settingDesc')}
        isSwitchOn={isQuick}
        onToggle={(isOn) => attempt(() => switchQuickService(terminal, isOn))}
      />
      {(isQuick || mode === 'auto_table') && (
        <SettingSwitchRow
          faIcon="Hash"
          title={t(isQuick ? 'quickService.dailyNumbering' : 'generalsSettings.autoTableDailySequence')}
          description={t(isQuick ? 'quickService.dailyNumberingDesc' : 'generalsSettings.autoTableDailySequenceDesc')}
          isSwitchOn={settings.isEnabled_autoTableDailySequence}
          onToggle={(isOn) => dispatch(ENABLE_AUTOTABLE_DAILY_SEQUENCE({ isEnabled_autoTableDailySequence: isOn }))}
        />
      )}
      <SettingSwitchRow
        faIcon="Info"
        title={t('generalsSettings.itemDetailsOnLongPress')}
        description={t('generalsSettings.itemDetailsOnLongPressDesc')}
        isSwitchOn={settings.isEnabled_itemDetailsOnLongPress}
        onToggle={(isOn) => dispatch(ENABLE_ITEM_DETAILS_ON_LONG_PRESS({ isEnabled_itemDetailsOnLongPress: isOn }))}
      />
    </SettingsSection>
  );
}
