import { useTranslation } from 'react-i18next';
import { AnimatedMonitorCog } from '@/components/animation';
import { MasterDetail } from '@/components/menu';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { KdsSettingScreen } from '@/screens/kds/settings/KdsSettingScreen';
import { MemberRegistration } from '../membership/MemberRegistration';
import { MemberProfile } from '../membership/profile/MemberProfile';
import { MembershipSettingsScreen } from '../membership/settings/MembershipSettingsScreen';
import { MissingScreen } from '../missing/MissingScreen';
import { AboutSettingScreen } from './about/AboutSettingScreen';
import { CampaignListing } from './campaigns/CampaignListing';
import { ConnectionSettingScreen } from './connectivity/ConnectionSettingScreen';
import { DisplaySettingScreen } from './display/DisplaySettingScreen';
import { GeneralsSettingScreen } from './general/GeneralsSettingScreen';
import { AddPrinterScreen } from './printing/AddPrinterScreen';
import { PrintingSettingScreen } from './printing/PrintingSettingScreen';
import { SettingsMenu } from './SettingsMenu';

function EmptySettingScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<AnimatedMonitorCog color="currentColor" />} title={t('navigation.settingSelection')} />;
}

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
  { name: 'IntegrationSettingScreen', component: MissingScreen },
  { name: 'MemberProfile', component: MemberProfile },
  { name: 'CampaignListing', component: CampaignListing },
  { name: 'AddPrinterScreen', component: AddPrinterScreen },
  { name: 'AddWebHookScreen', component: MissingScreen },
];

export function SettingsNavigator() {
  return <MasterDetail menu={<SettingsMenu />} routes={SETTINGS_ROUTES} />;
}
