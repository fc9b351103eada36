/*
 * Joins the reports menu and the report pages into one master and detail layout. `ReportsMenu`
 * names routes, and `REPORT_ROUTES` maps those names to the components, so a name has to be the
 * same in both.
 */
import { useTranslation } from 'react-i18next';
import { AnimatedFolderKanban } from '@/components/animation';
import { MasterDetail } from '@/components/menu';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { MemberListScreen } from '../membership/MemberListScreen';
import { MemberRegistration } from '../membership/MemberRegistration';
import { MemberProfile } from '../membership/profile/MemberProfile';
import { MemberIndividualReportScreen } from './MemberIndividualReportScreen';
import { ReportsMenu } from './ReportsMenu';
import {
  DisputesReportScreen,
  ItemsReportScreen,
  MembershipReportScreen,
  ProfitReportScreen,
  SalesCategoryReportScreen,
  SalesReportScreen,
  StaffReportScreen,
} from './reportScreens';

/**
 * Asks the user to select a report, for when none is showing.
 */
function EmptyReportScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<AnimatedFolderKanban color="currentColor" />} title={t('navigation.reportSelection')} />;
}

/**
 * A card in `ReportsMenu` needs its route here. `MemberProfile` and `MemberRegistration` have no
 * cards: the menu lists them as subpages of `MemberListScreen`, and they still need entries to be
 * shown. The array sits outside the component, so it stays the same object from render to render.
 */
export const REPORT_ROUTES: RouteDefinition[] = [
  { name: 'EmptyReportScreen', component: EmptyReportScreen },
  { name: 'SalesReportScreen', component: SalesReportScreen },
  { name: 'SalesCategoryReportScreen', component: SalesCategoryReportScreen },
  { name: 'ItemsReportScreen', component: ItemsReportScreen },
  { name: 'ProfitReportScreen', component: ProfitReportScreen },
  { name: 'StaffReportScreen', component: StaffReportScreen },
  { name: 'MembershipReportScreen', component: MembershipReportScreen },
  { name: 'DisputesReportScreen', component: DisputesReportScreen },
  { name: 'MemberIndividualReportScreen', component: MemberIndividualReportScreen },
  { name: 'MemberListScreen', component: MemberListScreen },
  { name: 'MemberProfile', component: MemberProfile },
  { name: 'MemberRegistration', component: MemberRegistration },
];

export function ReportsStack() {
  return <MasterDetail menu={<ReportsMenu />} routes={REPORT_ROUTES} />;
}
