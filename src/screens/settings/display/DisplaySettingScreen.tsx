/*
 * Builds the page of display settings from its own rows and from child sections that take no props
 * and find their state themselves. The rows written here are driven by the store: each shows a
 * value of displaySettings or generalSetting, and a change goes back as a dispatched action, with
 * no local copy or save step. ItemLayoutSelector writes the same itemLayoutType_id that this
 * screen reads, so a choice made there can show or hide the stock switch further down.
 */
import { useTranslation } from 'react-i18next';
import { SettingSelectRow, SettingSwitchRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import {
  SET_DISPLAY_PRICE,
  SET_DISPLAY_STOCK,
  SET_ITEMS_ARRANGEMENT,
  SET_TRANSACTION_TIME_DISPLAY,
  useAppDispatch,
  useAppSelector,
} from '@/core/store';
import { ITEM_LAYOUT } from '@/ordering/rules/menuLayout';
import { CustomerDisplayMedia } from './CustomerDisplayMedia';
import { ItemFrameSelector, ItemLayoutSelector } from './itemSelectors';
import { TableSettings } from './TableSettings';

export function DisplaySettingScreen() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  // With the sortableGrid layout the stock switch is not rendered. Hiding it dispatches nothing
  // from here, so enableDisplayStock is not turned off by the switch going away.
  const display = useAppSelector((state) => state.displaySettings);
  // The items arrangement and the transaction time are kept in generalSetting, although they are
  // edited on this page. Option values such as 'byName' or 'both' are what gets dispatched and
  // compared with the store, so the labels may be reworded freely, but changing a value would
  // leave settings already stored without a matching option.
  const general = useAppSelector((state) => state.generalSetting);
  return (
    <SettingsPage title={t('displaySettings.title')}>
      <SettingsSection>
        <ItemLayoutSelector />
        <ItemFrameSelector />
      </SettingsSection>
      <TableSettings />
      <SettingsSection title={t('displaySettings.displayDetails')}>
        <SettingSwitchRow
          faIcon="Banknote"
          title={t('displaySettings.displayPrice')}
          description={t('displaySettings.displayPriceDescription')}
          isSwitchOn={display.enableDisplayPrice}
          onToggle={(enableDisplayPrice) => dispatch(SET_DISPLAY_PRICE({ enableDisplayPrice }))}
        />
        {display.itemLayoutType_id !== ITEM_LAYOUT.sortableGrid && (
          <SettingSwitchRow
            faIcon="Package"
            title={t('displaySettings.displayStock')}
            description={t('displaySettings.displayStockDescription')}
            isSwitchOn={display.enableDisplayStock}
            onToggle={(enableDisplayStock) => dispatch(SET_DISPLAY_STOCK({ enableDisplayStock }))}
          />
        )}
        <SettingSelectRow
          wide
          faIcon="ArrowDownAZ"
          title={t('displaySettings.itemsArrangement')}
          placeholder={t('displaySettings.pleaseSelect')}
          options={[
            { value: 'byName', label: t('displaySettings.itemName') },
            { value: 'byPlu', label: t('displaySettings.pluCode') },
          ]}
          value={general.itemsArrangementType}
          onChange={(itemsArrangementType) => dispatch(SET_ITEMS_ARRANGEMENT({ itemsArrangementType }))}
        />
      </SettingsSection>
      <SettingsSection title={t('displaySettings.transactionSettings')}>
        <SettingSelectRow
          wide
          faIcon="Clock"
          title={t('displaySettings.transactionTimeDisplay')}
          description={t('displaySettings.transactionTimeDisplayDescription')}
          placeholder={t('displaySettings.pleaseSelect')}
          options={[
            { value: 'end', label: t('displaySettings.completedTime') },
            { value: 'start', label: t('displaySettings.startTime') },
            { value: 'both', label: t('displaySettings.startAndCompletedTime') },
          ]}
          value={general.transactionTimeDisplay}
          onChange={(transactionTimeDisplay) => dispatch(SET_TRANSACTION_TIME_DISPLAY({ transactionTimeDisplay }))}
        />
      </SettingsSection>
      <CustomerDisplayMedia />
    </SettingsPage>
  );
}
