/*
 * Renders two filters for a report: one for the period, by chip or by calendar, and one for the
 * sales category. Neither keeps the choice itself: the current value comes in through props and a
 * press goes out through a callback, so the caller's state decides which chip looks selected. The
 * chips are memoized and add their own value to the shared callback, which lets a chip with
 * unchanged props skip a re-render of its filter.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { Chip } from '@/components/choices';
import { formatReportDateRange, REPORT_PERIODS, type ReportPeriod } from '@/reports/rules/periods';
import { AppIcon } from '@/resources/icons';
import styles from './frame.module.css';
import { useCalendarModal } from './useCalendarModal';
import type { ReportPeriodChoice } from './useReportPeriod';

interface ReportPeriodChipProps {
  value: ReportPeriod;
  isSelected: boolean;
  onSelect(value: ReportPeriod): void;
}

const ReportPeriodChip = memo(function ReportPeriodChip({ value, isSelected, onSelect }: ReportPeriodChipProps) {
  const { t } = useTranslation();
  // The key for 'Today' is lower case, while other values are used as they stand, so '1W' reads
  // 'time.1W'. A new period needs a text under its own name.
  const label = t(value === 'Today' ? 'time.today' : `time.${value}`);
  return <Chip label={label} selected={isSelected} onPress={() => onSelect(value)} />;
});

/**
 * The button's text follows period.range and the chips follow period.highlighted. The two can
 * differ: after dates from the calendar the old chip may stay highlighted, or highlighted is
 * undefined and no chip matches.
 */
export function PeriodFilter({ period }: { period: ReportPeriodChoice }) {
  const { t } = useTranslation();
  const { CalendarModal, showCalendarModal } = useCalendarModal();
  return (
    <>
      <button type="button" className={styles.trigger} onClick={showCalendarModal}>
        <AppIcon icon="CalendarDays" size={22} />
        <span>
          <span className={styles.caption}>{t('time.filter')}</span>
          {formatReportDateRange(period.range, t)}
        </span>
      </button>
      <div className={styles.chips}>
        {REPORT_PERIODS.map((value) => (
          <ReportPeriodChip
            key={value}
            value={value}
            isSelected={value === period.highlighted}
            onSelect={period.choose}
          />
        ))}
      </div>
      <CalendarModal setDates={period.setDates} />
    </>
  );
}

interface SalesCategoryChipProps {
  categoryID: number;
  categoryName: string;
  isSelected: boolean;
  onSelect(categoryID: number): void;
}

/**
 * For memo to help, onSelect has to keep its identity between renders, as a state setter or a
 * useCallback result does. An inline arrow function from the caller would re-render each chip
 * every time.
 */
const SalesCategoryChip = memo(function SalesCategoryChip(props: SalesCategoryChipProps) {
  const { categoryID, categoryName, isSelected, onSelect } = props;
  return <Chip label={categoryName} selected={isSelected} onPress={() => onSelect(categoryID)} />;
});

interface SalesCategoryFilterProps {
  categories: readonly Pick<SalesCategoryChipProps, 'categoryID' | 'categoryName'>[];
  chosenId: number;
  onSelect(categoryID: number): void;
}

export function SalesCategoryFilter({ categories, chosenId, onSelect }: SalesCategoryFilterProps) {
  const { t } = useTranslation();
  return (
    <>
      <div>
        <h3 className={styles.heading}>{t('salesCategoryReport.selectedSalesCategory')}</h3>
        <p className={styles.caption}>{t('salesCategoryReport.selectSalesCategory')}</p>
      </div>
      <div className={styles.chips}>
        {categories.map(({ categoryID, categoryName }) => (
          <SalesCategoryChip
            key={categoryID}
            categoryID={categoryID}
            categoryName={categoryName}
            isSelected={categoryID === chosenId}
            onSelect={onSelect}
          />
        ))}
      </div>
    </>
  );
}
