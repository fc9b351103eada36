/*
 * Builds a session's report twice from the same view and entries: as sections for the screen and
 * as lines for the printer. Only the format differs between the two, so their figures agree while
 * their languages may not.
 */
import { useMemo } from 'react';
import type { TillSessionV2 } from '@/core/database';
import type { TillFormat } from '../rules/tillFormat';
import { buildTillReportSections, toTillPrintLines } from '../rules/tillReport';
import { toTillSessionView } from '../rules/tillSessions';
import { useTillEntries } from './useTill';
import { useTillContext } from './useTillContext';
import { useTillFormat, useTillPaperFormat } from './useTillFormat';

/** A closed session's paper is signed. */
export function useTillReport(session: TillSessionV2, { blind }: { blind: boolean }) {
  const format = useTillFormat();
  const paperFormat = useTillPaperFormat();
  // This is the tolerance of the current settings, also for a session that closed earlier.
  const { tolerance } = useTillContext().settings;
  const entries = useTillEntries(session.id);
  return useMemo(() => {
    const view = toTillSessionView(session, tolerance);
    const live = view.status === 'open';
    const sectionsIn = (each: TillFormat) => buildTillReportSections(view, entries, each, { live, blind });
    // The signature labels use the paper's format, since they are printed and never shown in the
    // sections.
    const signatures = live ? [] : [paperFormat.t('till.countedBy'), paperFormat.t('till.checkedBy')];
    return {
      view,
      sections: sectionsIn(format),
      printData: toTillPrintLines(sectionsIn(paperFormat), signatures),
    };
  }, [session, tolerance, entries, format, paperFormat, blind]);
}
