import { useMemo } from 'react';
import type { TillSessionV2 } from '@/core/database';
import { buildTillReportSections } from '../rules/tillReport';
import { toTillSessionView } from '../rules/tillSessions';
import { useTillEntries } from './useTill';
import { useTillContext } from './useTillContext';
import { useTillFormat } from './useTillFormat';

export function useTillReport(session: TillSessionV2, { blind }: { blind: boolean }) {
  const format = useTillFormat();
  const { tolerance } = useTillContext().settings;
  const entries = useTillEntries(session.id);
  return useMemo(() => {
    const view = toTillSessionView(session, tolerance);
    return { view, sections: buildTillReportSections(view, entries, format, { live: view.status === 'open', blind }) };
  }, [session, tolerance, entries, format, blind]);
}
