/*
 * Defines one screen per report. The working ones share a path: useReportPeriod holds the range,
 * useReportView runs the report for it and words the figures, and ReportScreen receives the
 * outcome together with the period. They differ in the options given to the period, in the extra
 * category choice of the sales category report, and in the reprint button, which the membership
 * report doesn't ask for.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useQuery } from '@/core/database';
import {
  ITEMS_REPORT,
  MEMBERSHIP_REPORT,
  PROFIT_REPORT,
  SALES_CATEGORY_REPORT,
  SALES_REPORT,
  STAFF_REPORT,
} from '@/reports/operations/reports';
import { wordItemsReport } from '@/reports/rules/itemsReport';
import { wordMembershipReport } from '@/reports/rules/membershipReport';
import { wordProfitReport } from '@/reports/rules/profitReport';
import { ALL_SALES_CATEGORIES, wordSalesCategoryReport } from '@/reports/rules/salesCategoryReport';
import { wordSalesReport } from '@/reports/rules/salesReport';
import { wordStaffReport } from '@/reports/rules/staffReport';
import { ReportScreen, SalesCategoryFilter, useReportPeriod, useReportView } from './frame';
import styles from './frame/frame.module.css';

export function SalesReportScreen() {
  const { t } = useTranslation();
  // Without options the last chip stays highlighted while calendar dates are in force, and
  // pressing it again returns to that chip's range.
  const period = useReportPeriod();
  const report = useReportView(SALES_REPORT, { range: period.range }, wordSalesReport);
  return (
    <ReportScreen {...report} title={t('salesReport.title1')} type="Sales Report" period={period} hasReprintButton />
  );
}

export function SalesCategoryReportScreen() {
  const { t } = useTranslation();
  // With this option a press on the highlighted chip leaves calendar dates as they are, so it
  // takes a different chip to get away from them.
  const period = useReportPeriod({ ignoresHighlighted: true });
  const [chosenId, choose] = useState(ALL_SALES_CATEGORIES);
  const stored = useQuery((db) => db.query('SalesCategoryV2').sort('categoryID').select(['categoryName']));
  const all = { categoryID: ALL_SALES_CATEGORIES, categoryName: t('salesCategoryReport.allSalesCategories') };
  // A chosen category that is no longer stored isn't found, and the screen falls back to all
  // categories in the query, the wording and the highlighted chip alike. If 7 is chosen and then
  // removed, categoryID becomes ALL_SALES_CATEGORIES, while the state still holds 7 and applies
  // again should that category return.
  const chosen = stored.find((category) => category.categoryID === chosenId);
  const { categoryID } = chosen ?? all;
  // The wording function must use its translate argument and not t, because useReportView may call
  // it a second time for the paper. Taking the name from `all` would put the screen's language on
  // the printout.
  const report = useReportView(
    SALES_CATEGORY_REPORT,
    { range: period.range, salesCategoryId: categoryID },
    (figures, translate, range) =>
      wordSalesCategoryReport(
        figures,
        translate,
        range,
        chosen?.categoryName ?? translate('salesCategoryReport.allSalesCategories'),
      ),
  );
  return (
    <ReportScreen
      {...report}
      title={t('salesCategoryReport.title1')}
      type="Sales Category Report"
      filters={<SalesCategoryFilter categories={[all, ...stored]} chosenId={categoryID} onSelect={choose} />}
      period={period}
      tilesTitle={t('salesCategoryReport.overall')}
      hasReprintButton
    />
  );
}

export function ItemsReportScreen() {
  const { t } = useTranslation();
  const period = useReportPeriod();
  const report = useReportView(ITEMS_REPORT, { range: period.range }, wordItemsReport);
  return (
    <ReportScreen {...report} title={t('itemsReport.title1')} type="Items Report" period={period} hasReprintButton />
  );
}

export function ProfitReportScreen() {
  const { t } = useTranslation();
  // Calendar dates leave no chip highlighted here, and a press on any chip, even the previous one,
  // replaces them with that chip's range.
  const period = useReportPeriod({ dropsHighlight: true });
  const report = useReportView(PROFIT_REPORT, { range: period.range }, wordProfitReport);
  return (
    <ReportScreen {...report} title={t('profitReport.title1')} type="Profit Report" period={period} hasReprintButton />
  );
}

export function StaffReportScreen() {
  const { t } = useTranslation();
  const period = useReportPeriod({ dropsHighlight: true });
  const report = useReportView(STAFF_REPORT, { range: period.range }, wordStaffReport);
  return (
    <ReportScreen {...report} title={t('staffReport.title1')} type="Staff Report" period={period} hasReprintButton />
  );
}

export function MembershipReportScreen() {
  const { t } = useTranslation();
  const period = useReportPeriod();
  const report = useReportView(MEMBERSHIP_REPORT, { range: period.range }, wordMembershipReport);
  return (
    <ReportScreen
      {...report}
      title={t('membershipReport.membershipReportTitle2')}
      type="Membership Report"
      period={period}
    />
  );
}

/** A placeholder, to which no card leads. */
export function DisputesReportScreen() {
  return (
    <div className={styles.screen}>
      <div className={styles.column}>
        <h1>Features</h1>
        <h2>Features</h2>
        <p>Features</p>
      </div>
    </div>
  );
}
