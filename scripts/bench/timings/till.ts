/*
 * Times working out the live till report over 3,000 entries, first when nothing has been read
 * before and then after each further sale. The set-up of the first timing opens the till and keeps
 * the session in a module variable, which selling and reporting both use. The second timing has no
 * set-up and needs that session and its entries.
 */
import type { TillSessionV2 } from '@/core/database';
import { flushIdleWork } from '@/core/idle';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { readEntryRows } from '@/till/operations/entryRows';
import { readTillContext } from '@/till/operations/openSession';
import { openTill } from '@/till/operations/tillActions';
import { createTillEntry } from '@/till/operations/tillEntries';
import { createCashCount } from '@/till/rules/cashCounts';
import { createTillFormat } from '@/till/rules/tillFormat';
import { buildTillReportSections } from '@/till/rules/tillReport';
import { toTillSessionView } from '@/till/rules/tillSessions';
import type { Timing } from '../timing';

const ENTRIES = 3000;

let session: TillSessionV2;

function sell(terminal: Terminal, sale: number): void {
  // The amounts differ from sale to sale: sale 0 comes to 1000, sale 2999 to 3999.
  const total = 1000 + sale;
  // The whole total is paid in cash, so the cash amount, the single payment and the bill agree.
  createTillEntry(terminal, readTillContext(terminal), session, {
    entryType: 'sale',
    cashAmount: total,
    payments: [{ method: 'Cash', amount: total, check: 'count' }],
    bill: { total, subtotal: total, discount: 0, tax: 60, rounding: 0 },
    receiptNo: `#A1-${sale}`,
    operatorName: `Cashier ${sale % 5}`,
  });
}

/** The till stays open, so that other timings go on selling. */
async function sellAllDay(terminal: Terminal): Promise<void> {
  const { outletId, companySchema } = readTillContext(terminal);
  terminal.db.write((tx) => {
    // The settings come before the opening, so that the till is enabled when openTill is called.
    tx.upsert('TillSettingsV2', { outletId, companySchema, settings: '{"enabled":true}', fetchedAt: terminal.now() });
    const opened = openTill(terminal, { person: { name: 'Aisha' }, cash: createCashCount('MYR') });
    // Without a session no sale could be entered, so a refusal ends the set-up with its reason.
    if (!opened.ok) throw new Error(opened.reason);
    session = opened.session;
    for (let sale = 0; sale < ENTRIES; sale++) sell(terminal, sale);
  });
  // The idle moments between a day's sales.
  await Promise.resolve();
  // Work put off during the sales is done here, outside the figure of the first opening.
  flushIdleWork();
}

function workOutFigures(terminal: Terminal): void {
  // Reads the rows anew on each call, so the figure covers reading and adding up together.
  const rows = readEntryRows(terminal, session.id);
  const format = createTillFormat(i18n.t, 'MYR');
  buildTillReportSections(toTillSessionView(session, 0), rows, format, { live: true, blind: false });
}

export const TIMINGS: Timing[] = [
  {
    name: 'till: the live figures of 3,000 entries at the first opening',
    limitMs: 20,
    rounds: 1,
    setUp: sellAllDay,
    run: workOutFigures,
  },
  {
    name: 'till: the live figures of 3,000 entries after one more sale',
    limitMs: 20,
    // Goes on where the set-up stopped: round 0 is sale 3000, so no receipt number comes twice.
    prepare: (terminal, round) => sell(terminal, ENTRIES + round),
    run: workOutFigures,
  },
];
