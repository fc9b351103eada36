import { perTerminal, type Terminal } from '@/core/terminal';
import { type KdsSummary, SUMMARY_PROPERTIES, stageOf } from '../../rules/progress';

const isSame = (a: KdsSummary, b: KdsSummary) =>
  a.notSent === b.notSent && a.waiting === b.waiting && a.cooking === b.cooking && a.ready === b.ready;

/** The kitchen's progress on every bill, from one query for all tables. A summary is the same object until it changes. */
export const kitchenSummaries = perTerminal(({ db }: Pick<Terminal, 'db'>) => {
  const live = db.query('KdsOutboxV2').where("role == 'prep'").select(SUMMARY_PROPERTIES).live();
  let counted: ReturnType<typeof live.current> | undefined;
  let summaries = new Map<string, KdsSummary>();

  function recount() {
    counted = live.current();
    const fresh = new Map<string, KdsSummary>();
    for (const record of counted) {
      const summary = fresh.get(record.transactionId) ?? { notSent: 0, waiting: 0, cooking: 0, ready: 0 };
      summary[stageOf(record)]++;
      fresh.set(record.transactionId, summary);
    }
    for (const [billId, summary] of fresh) {
      const known = summaries.get(billId);
      if (known && isSame(known, summary)) fresh.set(billId, known);
    }
    summaries = fresh;
  }

  return (billId: string): KdsSummary | undefined => {
    if (counted !== live.current()) recount();
    return summaries.get(billId);
  };
});
