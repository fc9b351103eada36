import type { Database } from '@/core/database';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { sessionEntriesOf } from '@/till/operations/entryRows';
import { tillSessionsOf } from '@/till/operations/openSession';
import { storedObject } from '@/till/rules/storedValues';
import type { TillContext } from '@/till/rules/tillContext';
import { fromTillEntryRow, tillEntryAsRow } from '@/till/rules/tillRows';
import { summariseTillEntries } from '@/till/rules/tillSummary';
import type { Row } from '../../rules/columns';
import type { CompanyScope } from '../foundations/companyScope';
import { readAllRows, rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';

/** Whoever counts this shift will look for the money. */
const BANNER_MS = 60_000;

function tellStaff(till: TillContext, rows: readonly Row[]): void {
  const entries = rows.map((row) => tillEntryAsRow(fromTillEntryRow(row, till)));
  const { expectedCash, methods } = summariseTillEntries(entries, { openingFloat: 0 });
  const others = methods.filter(({ check }) => check !== 'count');
  const amounts = [{ name: i18n.t('till.cash'), expected: expectedCash }, ...others]
    .filter(({ expected }) => expected !== 0)
    .map(({ name, expected }) => `${name} ${formatMoney(expected)}`);
  if (amounts.length === 0) return;
  showNotice({
    title: i18n.t('till.lateEntries', { till: till.posTitle }),
    description: i18n.t('till.lateEntriesHelp', { amounts: amounts.join(', ') }),
    alertType: 'warn',
    duration: BANNER_MS,
  });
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

  const buildPageQuery = () => scope.from(table).select('id').in('session_id', closed);
  const sent = (await readAllRows({ table, cursorField: 'id', buildPageQuery })).map(({ id }) => String(id));
  const known = new Set(counted.keys());
  const moved: Row[] = [];
  for (const ids of chunksOf(sent.filter((id) => !known.has(id)))) {
    const update = scope.from(table).update({ session_id: current }).in('id', ids);
    moved.push(...rowsOf(table, await update.select('*')));
  }
  tellStaff(till, moved);
}
