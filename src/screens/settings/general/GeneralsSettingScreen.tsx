/*
 * Renders the general settings page: language, currency and testing mode, then the device section,
 * then headcount selection and the external scanner. Plain switches read generalSetting and
 * dispatch their new value directly. Testing mode goes through switchTestingMode inside attempt
 * instead, since that operation works on the whole terminal and not just on one flag passed to the
 * store. The currency is only displayed, and DeviceDetails gathers its own state.
 */
import { useTranslation } from 'react-i18next';
import { InfoRow, SettingSelectRow, SettingSwitchRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import { companyOf, useQuery } from '@/core/database';
import {
  ENABLE_EXTERNAL_SCANNER,
  ENABLE_HEADCOUNT_SELECTION,
  SET_LANGUAGE,
  useAppDispatch,
  useAppSelector,
} from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { type Language, languageOf } from '@/resources/texts';
import { attempt } from '@/sales/hooks/attempt';
import { switchTestingMode } from '@/settings/operations/modes';
import { LANGUAGE_OPTIONS } from '../languageOptions';
import { DeviceDetails } from './DeviceDetails';

export function GeneralsSettingScreen() {
  const { t, i18n } = useTranslation();
  const terminal = useTerminal();
  const dispatch = useAppDispatch();
  const settings = useAppSelector((state) => state.generalSetting);
  // Only the first company row is used. Before there is one, company is undefined, and the
  // currency row shows its title with nothing after the colon.
  const [company] = useQuery((db) => companyOf(db).select(['currency']));

  // Both steps are needed: changeLanguage switches the texts on screen and the language the select
  // shows, while the dispatch records the choice in the store. The promise is dropped with void,
  // so the dispatch does not wait for the change to finish.
  function chooseLanguage(language: Language) {
    void i18n.changeLanguage(language);
    dispatch(SET_LANGUAGE({ language }));
  }

  return (
    <SettingsPage title={t('generalsSettings.title')}>
      <SettingsSection title={t('generalsSettings.application')}>
        <SettingSelectRow
          faIcon="Languages"
          title={t('generalsSettings.language')}
          placeholder={t('displaySettings.pleaseSelect')}
          options={LANGUAGE_OPTIONS}
          value={languageOf(i18n.language).code}
          onChange={chooseLanguage}
        />
        <InfoRow faIcon="Coins" title={`${t('payment.currency')} : ${company?.currency ?? ''}`} />
        <SettingSwitchRow
          faIcon="FlaskConical"
          title={t('testingMode.title')}
          description={t('testingMode.settingDesc')}
          isSwitchOn={settings.isEnabled_testingMode}
          onToggle={(isOn) => attempt(() => switchTestingMode(terminal, isOn))}
        />
      </SettingsSection>
      <DeviceDetails />
      <SettingsSection title={t('generalsSettings.settings')}>
        <SettingSwitchRow
          faIcon="Users"
          title={t('generalsSettings.headcountSelection')}
          description={t('generalsSettings.headcountSelectionDesc')}
          isSwitchOn={settings.isEnabled_headcountSelection}
          onToggle={(isOn) => dispatch(ENABLE_HEADCOUNT_SELECTION({ isEnabled_headcountSelection: isOn }))}
        />
        <SettingSwitchRow
          faIcon="ScanBarcode"
          title={t('generalsSettings.externalScanner')}
          description={t('generalsSettings.externalScannerDesc')}
          isSwitchOn={settings.isEnabled_externalBarcodeScanner}
          onToggle={(isOn) => dispatch(ENABLE_EXTERNAL_SCANNER({ isEnabled_externalBarcodeScanner: isOn }))}
        />
      </SettingsSection>
    </SettingsPage>
  );
}
