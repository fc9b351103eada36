/*
 * Ties a followed report to the life of a component. A new terminal, report or scope stops the old
 * follower and starts another. News goes into state together with the scope it belongs to, and
 * each render decides from that whether it still counts.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { type FollowedReport, followReport, type ReportNews } from '../operations/followReport';
import type { Report } from '../operations/reports';
import type { DateRange } from '../rules/periods';

interface ReportRun<Figures> {
  /** While new ones are worked out, the last ones. */
  figures?: Figures;
  isWorking: boolean;
  error?: unknown;
}

interface Heard<Figures> {
  scope: object;
  news: ReportNews<Figures>;
  figures?: Figures;
}

/** The figures of the selected outlet, live while in sight. `choice` holds plain values, and may be a new object. */
export function useReport<Figures, Choice>(
  report: Report<Figures, Choice>,
  choice: Choice & { range: DateRange },
  isInSight: boolean,
): ReportRun<Figures> {
  const terminal = useTerminal();
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const countsTestBills = useAppSelector((state) => state.generalSetting.isEnabled_testingMode);
  const wanted = { ...choice, outletId, countsTestBills };
  // `wanted` is a new object on each render, so its JSON text is compared instead: the follower is
  // kept until a value changes.
  const scope = useMemo(() => wanted, [JSON.stringify(wanted)]);
  const [heard, setHeard] = useState<Heard<Figures>>();
  const followed = useRef<FollowedReport>(undefined);

  useEffect(() => {
    followed.current = followReport(terminal, report, scope, (news) =>
      setHeard((last) => ({ scope, news, figures: news.state === 'ready' ? news.figures : last?.figures })),
    );
    return followed.current.stop;
  }, [terminal, report, scope]);
  // Must stand after the effect that creates the follower, and shares its dependencies because a
  // new follower starts out of sight.
  useEffect(() => followed.current?.setInSight(isInSight), [terminal, report, scope, isInSight]);

  // Right after a change of scope the last figures are still returned, but as being worked on.
  const news = heard?.scope === scope ? heard.news : undefined;
  if (news?.state === 'failed') return { isWorking: false, error: news.error };
  return { figures: heard?.figures, isWorking: news?.state !== 'ready' };
}
