import type { TillSessionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { readTillContext } from '@/till/operations/openSession';
import { openTill, sessionEntriesOf } from '@/till/operations/tillActions';
import { createTillEntry } from '@/till/operations/tillEntries';
import { createCashCount } from '@/till/rules/cashCounts';
import { createTillFormat } from '@/till/rules/tillFormat';
import { buildTillReportSections } from '@/till/rules/tillReport';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { toTillSessionView } from '@/till/rules/tillSessions';
import type { Timing } from '../timing';

const ENTRIES = 3000;

let session: TillSessionV2;

/** The till stays open, so that other timings go on selling. */
function sellAllDay(terminal: Terminal): void {
  const context = readTillContext(terminal);
  const { outletId, companySchema } = context;
  terminal.db.write((tx) => {
    tx.upsert('TillSettingsV2', { outletId, companySchema, settings: '{"enabled":true}', fetchedAt: terminal.now() });
    const opened = openTill(terminal, { person: { name: 'Aisha' }, cash: createCashCount('MYR') });
    if (!opened.ok) throw new Error(opened.reason);
    session = opened.session;
    for (let sale = 0; sale < ENTRIES; sale++) {
      const total = 1000 + sale;
      createTillEntry(terminal, context, session, {
        entryType: 'sale',
        cashAmount: total,
        payments: [{ method: 'Cash', amount: total, check: 'count' }],
        bill: { total, subtotal: total, discount: 0, tax: 60, rounding: 0 },
        receiptNo: `#A1-${sale}`,
        operatorName: `Cashier ${sale % 5}`,
      });
    }
  });
}

export const TIMINGS: Timing[] = [
  {
    name: 'till: the live figures of 3,000 entries',
    limitMs: 20,
    setUp: sellAllDay,
    run({ db }) {
      const entries = sessionEntriesOf(db, session.id).all().map(tillEntryAsRow);
      const format = createTillFormat(i18n.t, 'MYR');
      buildTillReportSections(toTillSessionView(session, 0), entries, format, { live: true, blind: false });
    },
  },
];
