/*
 * Draws the settings menu: a heading and one card for each row of a fixed table, in the table's
 * order. A card gets its translated texts, the route it stands for and the subpages listed for
 * that route, and one card can be locked depending on availability.
 */
import { useTranslation } from 'react-i18next';
import { MenuCard, type MenuEntry, MenuHeading } from '@/components/menu';
import { useKdsAvailability } from '@/kds/hooks/useKdsAvailability';
import type { TextKey } from '@/resources/texts';

/**
 * Holds text keys rather than texts, since translation needs the hook and happens at render. The
 * route is also the React key, so it may appear only once, and it has to match a name in
 * SETTINGS_ROUTES.
 */
const ENTRIES: [title: TextKey, description: TextKey, route: MenuEntry['route'], icon: MenuEntry['icon']][] = [
  ['generalsSettings.title', 'generalsSettings.description', 'GeneralsSettingScreen', 'SlidersHorizontal'],
  ['displaySettings.title', 'displaySettings.description', 'DisplaySettingScreen', 'Monitor'],
  ['connectivitySettings.title', 'connectivitySettings.description', 'ConnectionSettingScreen', 'Network'],
  ['printingSettings.title', 'printingSettings.description', 'PrintingSettingScreen', 'Printer'],
  ['kds.settings.title', 'kds.settings.listDescription', 'KdsSettingScreen', 'ChefHat'],
  ['membershipSettings.title', 'membershipSettings.description', 'MembershipSettingsScreen', 'Gift'],
  ['CampaignListing.title', 'CampaignListing.description', 'CampaignListing', 'Tags'],
  ['integrationSettings.title', 'integrationSettings.description', 'IntegrationSettingScreen', 'Grid2x2'],
  ['aboutSettings.title', 'aboutSettings.description', 'AboutSettingScreen', 'Info'],
];

/**
 * Routes without a card of their own, listed under the card they belong to. A route missing here
 * simply gets undefined.
 */
const SUBPAGES: Partial<Record<MenuEntry['route'], MenuEntry['subpages']>> = {
  PrintingSettingScreen: ['AddPrinterScreen'],
  MembershipSettingsScreen: ['MemberRegistration', 'MemberProfile'],
  IntegrationSettingScreen: ['AddWebHookScreen'],
};

export function SettingsMenu() {
  const { t } = useTranslation();
  const kds = useKdsAvailability();
  return (
    <>
      <MenuHeading>{t('overallSettings.settings')}</MenuHeading>
      {ENTRIES.map(([title, description, route, icon]) => {
        const locked = route === 'KdsSettingScreen' && !kds.available;
        const item = { title: t(title), description: t(description), route, subpages: SUBPAGES[route], icon, locked };
        return <MenuCard key={route} item={item} />;
      })}
    </>
  );
}
