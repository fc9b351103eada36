import type { Database } from '@/core/database';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { sessionEntriesOf } from '@/till/operations/entryRows';
import { tillSessionsOf } from '@/till/operations/openSession';
import { storedObject } from '@/till/rules/storedValues';
import type { TillContext } from '@/till/rules/tillContext';
import { describeMoney } from '@/till/rules/tillFormat';
import { fromTillEntryRow, tillEntryAsRow } from '@/till/rules/tillRows';
import { moneyOf } from '@/till/rules/tillSummary';
import type { Row } from '../../rules/columns';
import type { CompanyScope } from '../foundations/companyScope';
import { readAllRows, rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';

/** Whoever counts this shift will look for the money. */
const BANNER_MS = 60_000;

function tellStaff(till: TillContext, rows: readonly Row[]): void {
  const entries = rows.map((row) => tillEntryAsRow(fromTillEntryRow(row, till)));
  const money = moneyOf(entries);
  const [more, less] = [money.filter(({ amount }) => amount > 0), money.filter(({ amount }) => amount < 0)];
  for (const [title, amounts] of [
    ['till.lateEntries', more],
    ['till.lateLess', less],
  ] as const) {
    if (amounts.length === 0) continue;
    const format = { t: i18n.t, money: (amount: number) => formatMoney(Math.abs(amount)) };
    showNotice({
      title: i18n.t(title, { till: till.posTitle }),
      description: i18n.t('till.lateEntriesHelp', { amounts: describeMoney(amounts, format) }),
      alertType: 'warn',
      duration: BANNER_MS,
    });
  }
}

/** The sessions of which this terminal holds just what their closings counted. Damage may have taken entries. */
function countedSessions(db: Database, till: TillContext): string[] {
  return tillSessionsOf(db, till, 'closed')
    .where('closedHere == true AND closeUploaded == true')
    .all()
    .filter(({ id, summary }) => storedObject(summary)?.entries === sessionEntriesOf(db, id).count())
    .map(({ id }) => id);
}

/**
 * What another terminal had not sent when this one closed their shift is in no closing. It moves to the shift that is
 * open now.
 */
export async function moveLateEntries(db: Database, scope: CompanyScope, till: TillContext, open: Row[]) {
  const current = open.map(({ id }) => String(id)).findLast((id) => db.get('TillSessionV2', id)?.status !== 'closed');
  const closed = countedSessions(db, till);
  if (!current || closed.length === 0) return;
  const table = 'till_entries';
  const counted = db.query('TillEntryV2').where('sessionId IN $0', closed);
  // Hardly ever is there one, and a count is quickly asked for.
  const { count } = await scope.from(table).select('id', { count: 'exact' }).in('session_id', closed).limit(1);
  if (count === counted.where('uploaded == true').count()) return;

  const buildPageQuery = () => scope.from(table).select('id, entry_type, transaction_id').in('session_id', closed);
  const sent = await readAllRows({ table, cursorField: 'id', buildPageQuery });
  const known = new Set(counted.keys());
  const late = sent.filter(({ id }) => !known.has(String(id)));
  // The payment was counted, so its correction moves no money any more, like one that is made after the close.
  const countedSales = new Set(counted.where("entryType == 'sale'").values('transactionId'));
  const isNoted = ({ entry_type, transaction_id }: Row) =>
    entry_type === 'payment_change' && countedSales.has(String(transaction_id));
  const moved: Row[] = [];
  for (const [rows, changes] of [
    [late.filter(isNoted), { payments: [], cash_amount: 0 }],
    [late.filter((row) => !isNoted(row)), {}],
  ] as const) {
    for (const ids of chunksOf(rows.map(({ id }) => String(id)))) {
      const update = scope
        .from(table)
        .update({ session_id: current, ...changes })
        .in('id', ids);
      moved.push(...rowsOf(table, await update.select('*')));
    }
  }
  tellStaff(till, moved);
}
