/*
 * Runs a report for the chosen range and words its figures for the screen and, where the paper
 * uses another translator, once more for printing.
 */
import { useIsScreenInFront } from '@/components/dialogs/useIsScreenInFront';
import { usePaperTexts } from '@/printing/hooks/usePaperTexts';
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
  const { t, paperT } = usePaperTexts();
  const { figures, ...run } = useReport(report, choice, useIsScreenInFront());
  // Without figures this gives undefined, so the caller gets an undefined view beside the run's
  // other fields.
  const wordIn = (translate: Translate) => figures && word(figures, translate, choice.range);
  const view = wordIn(t);
  // The same translator means the same wording, so the view is reused.
  const onPaper = paperT === t ? view : wordIn(paperT);
  return { ...run, view: view && { ...view, printData: onPaper?.printData ?? [] } };
}
