/*
 * Joins the settings menu with the pages it can open, by handing MasterDetail the menu and a table
 * from route names to components. The names are the only link between the two sides, because the
 * menu's cards carry a route name and no component. The pages come from several areas of the app
 * and are gathered here under one navigator.
 */
import { useTranslation } from 'react-i18next';
import { AnimatedMonitorCog } from '@/components/animation';
import { MasterDetail } from '@/components/menu';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { KdsSettingScreen } from '@/screens/kds/settings/KdsSettingScreen';
import { MemberRegistration } from '../membership/MemberRegistration';
import { MemberProfile } from '../membership/profile/MemberProfile';
import { MembershipSettingsScreen } from '../membership/settings/MembershipSettingsScreen';
import { AboutSettingScreen } from './about/AboutSettingScreen';
import { CampaignListing } from './campaigns/CampaignListing';
import { ConnectionSettingScreen } from './connectivity/ConnectionSettingScreen';
import { DisplaySettingScreen } from './display/DisplaySettingScreen';
import { GeneralsSettingScreen } from './general/GeneralsSettingScreen';
import { AddWebHookScreen } from './integrations/AddWebHookScreen';
import { IntegrationSettingScreen } from './integrations/IntegrationSettingScreen';
import { AddPrinterScreen } from './printing/AddPrinterScreen';
import { PrintingSettingScreen } from './printing/PrintingSettingScreen';
import { SettingsMenu } from './SettingsMenu';

/**
 * A page that has no card in the menu. With currentColor the icon takes the text colour of its
 * surroundings.
 */
function EmptySettingScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<AnimatedMonitorCog color="currentColor" />} title={t('navigation.settingSelection')} />;
}

/**
 * Keep the names in step with the routes and subpages in SettingsMenu: a card whose route is
 * absent here has no component to open. The menu's order comes from its own table, not from this
 * one.
 */
export const SETTINGS_ROUTES: RouteDefinition[] = [
  { name: 'EmptySettingScreen', component: EmptySettingScreen },
  { name: 'AboutSettingScreen', component: AboutSettingScreen },
  { name: 'ConnectionSettingScreen', component: ConnectionSettingScreen },
  { name: 'DisplaySettingScreen', component: DisplaySettingScreen },
  { name: 'PrintingSettingScreen', component: PrintingSettingScreen },
  { name: 'KdsSettingScreen', component: KdsSettingScreen },
  { name: 'MembershipSettingsScreen', component: MembershipSettingsScreen },
  { name: 'MemberRegistration', component: MemberRegistration },
  { name: 'GeneralsSettingScreen', component: GeneralsSettingScreen },
  { name: 'IntegrationSettingScreen', component: IntegrationSettingScreen },
  { name: 'MemberProfile', component: MemberProfile },
  { name: 'CampaignListing', component: CampaignListing },
  { name: 'AddPrinterScreen', component: AddPrinterScreen },
  { name: 'AddWebHookScreen', component: AddWebHookScreen },
];

/**
 * The table is a module constant, so it keeps its identity between renders, whereas the menu is a
 * new element each time.
 */
export function SettingsNavigator() {
  return <MasterDetail menu={<SettingsMenu />} routes={SETTINGS_ROUTES} />;
}
