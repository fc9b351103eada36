/*
 * Lists the reports as a heading and one card for each row of `CARDS`. The tables hold text keys,
 * which are translated during rendering, so the cards follow the current language.
 */
import { useTranslation } from 'react-i18next';
import { MenuCard, type MenuEntry, MenuHeading } from '@/components/menu';
import type { TextKey } from '@/resources/texts';

/**
 * The order here is the order on screen. The route is also the React key, so a route may have only
 * one card.
 */
const CARDS: [title: TextKey, description: TextKey, route: MenuEntry['route'], icon: MenuEntry['icon']][] = [
  ['salesReport.title1', 'salesReport.description', 'SalesReportScreen', 'ChartColumn'],
  ['itemsReport.title1', 'itemsReport.description', 'ItemsReportScreen', 'Package'],
  ['profitReport.title1', 'profitReport.description', 'ProfitReportScreen', 'TrendingUp'],
  ['salesCategoryReport.title1', 'salesCategoryReport.description', 'SalesCategoryReportScreen', 'Tags'],
  ['staffReport.title1', 'staffReport.description', 'StaffReportScreen', 'UserRound'],
  [
    'membershipReport.membershipReportTitle',
    'membershipReport.membershipReportDescription',
    'MembershipReportScreen',
    'Wallet',
  ],
  ['memberReport.memberReportTitle', 'memberReport.memberReportDesc', 'MemberIndividualReportScreen', 'User'],
  ['memberReport.memberListTitle', 'memberReport.memberListDesc', 'MemberListScreen', 'Users'],
];

/**
 * Pages that belong to a card's route without having cards of their own. A route that is not
 * listed passes undefined as its `subpages`.
 */
const SUBPAGES: Partial<Record<MenuEntry['route'], MenuEntry['subpages']>> = {
  MemberListScreen: ['MemberProfile', 'MemberRegistration'],
};

export function ReportsMenu() {
  const { t } = useTranslation();
  return (
    <>
      <MenuHeading>{t('navigation.reports')}</MenuHeading>
      {CARDS.map(([title, description, route, icon]) => (
        <MenuCard
          key={route}
          item={{ title: t(title), description: t(description), route, subpages: SUBPAGES[route], icon }}
        />
      ))}
    </>
  );
}
