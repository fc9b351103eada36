import { useTranslation } from 'react-i18next';
import { useIsScreenInFront } from '@/components/dialogs/useIsScreenInFront';
import { useReport } from '@/reports/hooks/useReport';
import type { Report } from '@/reports/operations/reports';
import type { DateRange } from '@/reports/rules/periods';
import type { ReportView } from '@/reports/rules/sections';
import type { Translate } from '@/resources/texts';

/** What `ReportScreen` needs of a report. */
export function useReportView<Figures, Choice>(
  report: Report<Figures, Choice>,
  choice: Choice & { range: DateRange },
  word: (figures: Figures, t: Translate, range: DateRange) => ReportView | undefined,
) {
  const { t } = useTranslation();
  const { figures, ...run } = useReport(report, choice, useIsScreenInFront());
  return { ...run, view: figures && word(figures, t, choice.range) };
}
