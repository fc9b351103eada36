/*
 * Shows the printing preferences: two language choices, two switches for extra receipt parts and
 * two for kitchen printing of orders from outside the till. Each row takes its value from the
 * generalSetting slice and dispatches its own action on change. Nothing is held locally and there
 * is no save button, so a change takes effect in the store at once and the row redraws from there.
 */
import { useTranslation } from 'react-i18next';
import { SettingSelectRow, SettingSwitchRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import {
  ENABLE_PRINT_SALESCATEGORY,
  ENABLE_PRINT_TAXSUMMARY,
  ENABLE_PRINTKP_PLATFORM_INTEGRATION,
  ENABLE_PRINTKP_QRORDERING,
  SET_KP_PRINTING_LANGUAGE,
  SET_PRINTING_LANGUAGE,
  useAppDispatch,
  useAppSelector,
} from '@/core/store';
import { LANGUAGE_OPTIONS } from '../languageOptions';

/**
 * Both language rows offer the same LANGUAGE_OPTIONS but write to separate fields, so receipts and
 * kitchen tickets can differ in language.
 */
export function PrintingOptions() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  // Selects the whole slice, so this section renders again when any general setting changes, also
  // one that it does not show.
  const settings = useAppSelector(({ generalSetting }) => generalSetting);
  // Every action carries an object with a single field, named exactly like the setting that the
  // row reads. Switching on the tax summary, for instance, dispatches { enablePrintTaxSummary:
  // true }. A new row should keep the field it reads and the field it sends the same, or its
  // switch would not follow the tap.
  return (
    <SettingsSection title={t('printingSettings.printingOption')}>
      <SettingSelectRow
        faIcon="Languages"
        title={t('printingSettings.printingLanguage')}
        description={t('printingSettings.printingLanguageDesc')}
        placeholder={t('printingSettings.printingLanguagePlaceholder')}
        options={LANGUAGE_OPTIONS}
        value={settings.printingLanguage}
        onChange={(printingLanguage) => dispatch(SET_PRINTING_LANGUAGE({ printingLanguage }))}
      />
      <SettingSelectRow
        faIcon="Languages"
        title={t('printingSettings.kpPrintingLanguage')}
        description={t('printingSettings.kpPrintingLanguageDesc')}
        placeholder={t('printingSettings.printingLanguagePlaceholder')}
        options={LANGUAGE_OPTIONS}
        value={settings.kpPrintingLanguage}
        onChange={(kpPrintingLanguage) => dispatch(SET_KP_PRINTING_LANGUAGE({ kpPrintingLanguage }))}
      />
      <SettingSwitchRow
        faIcon="Receipt"
        title={t('printingSettings.printTaxSum')}
        description={t('printingSettings.printTaxSumDesc')}
        isSwitchOn={settings.enablePrintTaxSummary}
        onToggle={(isOn) => dispatch(ENABLE_PRINT_TAXSUMMARY({ enablePrintTaxSummary: isOn }))}
      />
      <SettingSwitchRow
        faIcon="Receipt"
        title={t('printingSettings.printSalesCategoy')}
        description={t('printingSettings.printSalesCategoyDesc')}
        isSwitchOn={settings.enablePrintSalesCategory}
        onToggle={(isOn) => dispatch(ENABLE_PRINT_SALESCATEGORY({ enablePrintSalesCategory: isOn }))}
      />
      <SettingSwitchRow
        faIcon="CookingPot"
        title={t('printingSettings.kitchenPrintingForOnlineQr')}
        description={t('printingSettings.kitchenPrintingForOnlineQrDesc')}
        isSwitchOn={settings.isEnabled_printKp_QrOrdering}
        onToggle={(isOn) => dispatch(ENABLE_PRINTKP_QRORDERING({ isEnabled_printKp_QrOrdering: isOn }))}
      />
      <SettingSwitchRow
        faIcon="CookingPot"
        title={t('printingSettings.kitchenPrintingForIntegratedPlatform')}
        description={t('printingSettings.kitchenPrintingForIntegratedPlatformDesc')}
        isSwitchOn={settings.isEnabled_printKp_platformIntegration}
        onToggle={(isOn) =>
          dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: isOn }))
        }
      />
    </SettingsSection>
  );
}
