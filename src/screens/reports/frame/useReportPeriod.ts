import dayjs, { type Dayjs } from 'dayjs';
import { useCallback, useMemo, useState } from 'react';
import { useEverySecond } from '@/components/useEverySecond';
import { type DateRange, presetDateRange, type ReportPeriod, wholeDays } from '@/reports/rules/periods';

const startOfToday = () => dayjs().startOf('day').valueOf();

interface PeriodOptions {
  /** No chip is highlighted while the range is the calendar's. */
  dropsHighlight?: boolean;
  /** A press on the highlighted chip does nothing, even after the calendar. */
  ignoresHighlighted?: boolean;
}

/** A report's range, the same object until it changes. That of a chip follows the local day; the calendar's stays. */
export function useReportPeriod({ dropsHighlight = false, ignoresHighlighted = false }: PeriodOptions = {}) {
  const [{ chip, picked }, setChoice] = useState<{ chip: ReportPeriod; picked?: DateRange }>({ chip: 'Today' });
  const today = useEverySecond(startOfToday);
  const preset = useMemo(() => presetDateRange(chip, dayjs(today)), [chip, today]);

  const choose = useCallback(
    (next: ReportPeriod) =>
      setChoice((choice) => (ignoresHighlighted && choice.chip === next ? choice : { chip: next })),
    [ignoresHighlighted],
  );
  const setDates = useCallback((start?: Dayjs, end?: Dayjs) => {
    if (start) setChoice((choice) => ({ ...choice, picked: wholeDays(start, end) }));
  }, []);

  return { range: picked ?? preset, highlighted: picked && dropsHighlight ? undefined : chip, choose, setDates };
}

export type ReportPeriodChoice = ReturnType<typeof useReportPeriod>;
