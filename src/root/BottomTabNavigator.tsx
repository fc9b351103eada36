/*
 * Defines the main tabs and shows them with AppTabBar. The full list is shared with the root
 * navigator, which nests it under its own tab route. What is shown depends on two things: whether
 * the till is enabled, which decides on the Till tab, and whether the device is low on memory,
 * which turns off preloading and animation.
 */
import { IS_LOW_MEMORY_DEVICE } from '@/core/memory';
import { Tabs } from '@/core/navigation';
import { AppIcon, ArrayIcon, REPORTS_ICON, TILL_ICON, TRANSACTIONS_ICON } from '@/resources/icons';
import { ORDER_ROUTES, OrderTab } from '@/screens/order/OrderTab';
import { REPORT_ROUTES, ReportsStack } from '@/screens/reports/ReportsStack';
import { SETTINGS_ROUTES, SettingsNavigator } from '@/screens/settings/SettingsNavigator';
import { TILL_ROUTES, TillStack } from '@/screens/till/TillStack';
import { TRANSACTION_ROUTES, TransactionsTabScreen } from '@/screens/transactions/TransactionsTabScreen';
import { UserStackNavigator, userScreensStack } from '@/screens/user/UserStackNavigator';
import { useTillContext } from '@/till/hooks/useTillContext';
import { AppTabBar, type TabRoute } from './AppTabBar';

/**
 * One size and stroke for all the tab icons, so that they look alike in the bar.
 */
const ICON = { size: 20, strokeWidth: 2.6 };

/**
 * The order here is the order of the tabs. Each name serves as the React key in the bar and so
 * must be unique; "Till" is also looked for by name below, and "Transactions" is the one to
 * preload. Renaming either means changing it there too.
 */
export const TAB_ROUTES: TabRoute[] = [
  {
    name: 'Order',
    title: 'navigation.order',
    icon: <AppIcon icon="ShoppingBag" {...ICON} />,
    component: OrderTab,
    routes: ORDER_ROUTES,
  },
  {
    name: 'Transactions',
    title: 'navigation.transactions',
    icon: <ArrayIcon icon={TRANSACTIONS_ICON} {...ICON} />,
    component: TransactionsTabScreen,
    routes: TRANSACTION_ROUTES,
  },
  {
    name: 'Till',
    title: 'navigation.till',
    icon: <ArrayIcon icon={TILL_ICON} {...ICON} />,
    component: TillStack,
    routes: TILL_ROUTES,
  },
  {
    name: 'Reports',
    title: 'navigation.reports',
    icon: <ArrayIcon icon={REPORTS_ICON} {...ICON} />,
    component: ReportsStack,
    routes: REPORT_ROUTES,
  },
  {
    name: 'Settings',
    title: 'navigation.settings',
    icon: <AppIcon icon="Settings" {...ICON} />,
    component: SettingsNavigator,
    routes: SETTINGS_ROUTES,
  },
  {
    name: 'User',
    title: 'navigation.user',
    icon: <AppIcon icon="User" {...ICON} />,
    component: UserStackNavigator,
    routes: userScreensStack,
  },
];

/**
 * Made once, outside the component, so that the navigator receives the same array on every render
 * while the till is off.
 */
const TABS_WITHOUT_TILL = TAB_ROUTES.filter(({ name }) => name !== 'Till');

export function BottomTabNavigator() {
  // Read on each render, so that the Till tab comes and goes with the setting while the
  // application runs.
  const hasTill = useTillContext().enabled;
  return (
    <Tabs
      routes={hasTill ? TAB_ROUTES : TABS_WITHOUT_TILL}
      tabBar={(tabs) => <AppTabBar tabs={tabs} />}
      preloadedRouteName={IS_LOW_MEMORY_DEVICE ? undefined : 'Transactions'}
      isAnimated={!IS_LOW_MEMORY_DEVICE}
    />
  );
}
