import { useTranslation } from 'react-i18next';
import { AnimatedFolderKanban } from '@/components/animation';
import { MasterDetail } from '@/components/menu';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { MemberListScreen } from '../membership/MemberListScreen';
import { MemberRegistration } from '../membership/MemberRegistration';
import { MemberProfile } from '../membership/profile/MemberProfile';
import { MissingScreen } from '../missing/MissingScreen';
import { ReportsMenu } from './ReportsMenu';

function EmptyReportScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<AnimatedFolderKanban color="currentColor" />} title={t('navigation.reportSelection')} />;
}

export const REPORT_ROUTES: RouteDefinition[] = [
  { name: 'EmptyReportScreen', component: EmptyReportScreen },
  { name: 'SalesReportScreen', component: MissingScreen },
  { name: 'SalesCategoryReportScreen', component: MissingScreen },
  { name: 'ItemsReportScreen', component: MissingScreen },
  { name: 'ProfitReportScreen', component: MissingScreen },
  { name: 'StaffReportScreen', component: MissingScreen },
  { name: 'MembershipReportScreen', component: MissingScreen },
  { name: 'DisputesReportScreen', component: MissingScreen },
  { name: 'MemberIndividualReportScreen', component: MissingScreen },
  { name: 'MemberListScreen', component: MemberListScreen },
  { name: 'MemberProfile', component: MemberProfile },
  { name: 'MemberRegistration', component: MemberRegistration },
];

export function ReportsStack() {
  return <MasterDetail menu={<ReportsMenu />} routes={REPORT_ROUTES} />;
}
