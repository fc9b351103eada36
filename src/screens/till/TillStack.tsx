/*
 * Joins the till's menu with the table of screens it can open and hands both to `MasterDetail`.
 */
import { useTranslation } from 'react-i18next';
import { MasterDetail } from '@/components/menu';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { useTillContext } from '@/till/hooks/useTillContext';
import { CashMovementScreen } from './CashMovementScreen';
import { CloseTillScreen } from './CloseTillScreen';
import { ClosureHistoryScreen } from './ClosureHistoryScreen';
import { OpenTillScreen } from './OpenTillScreen';
import { TillIcon } from './parts';
import { TillMenu } from './TillMenu';
import { TillReportScreen, TillSummaryScreen } from './tillReports';

/**
 * Lies at the bottom of the stack that `useShowTillScreen` builds, so going back to the menu
 * uncovers it.
 */
function EmptyTillScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<TillIcon size={72} strokeWidth={1.25} />} title={t('till.menuPick')} />;
}

/**
 * The names must match those that the menu cards and the `replace` calls use.
 */
export const TILL_ROUTES: RouteDefinition[] = [
  { name: 'EmptyTillScreen', component: EmptyTillScreen },
  { name: 'TillSummaryScreen', component: TillSummaryScreen },
  { name: 'OpenTillScreen', component: OpenTillScreen },
  { name: 'CloseTillScreen', component: CloseTillScreen },
  { name: 'CashMovementScreen', component: CashMovementScreen },
  { name: 'ClosureHistoryScreen', component: ClosureHistoryScreen },
  { name: 'TillReportScreen', component: TillReportScreen },
];

export function TillStack() {
  // React throws away a component whose key changes, and the whole stack goes with it. Moving from
  // "A 1" to "A 2" therefore starts again without the old screens and their state.
  const { outletId, posId } = useTillContext();
  // A count that was begun at one till must not end at another.
  return <MasterDetail key={`${outletId} ${posId}`} menu={<TillMenu />} routes={TILL_ROUTES} />;
}
