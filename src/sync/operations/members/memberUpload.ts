import { type Membership, unsentOf } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import {
  balanceOf,
  doubtsOf,
  gainOf,
  isReversed,
  NO_BALANCE,
  plus,
  type Seen,
  seenOf,
  type UnansweredUpload,
} from '@/members/rules/balance';
import type { Row } from '../../rules/columns';
import { isAllIn, isUnexplained, type Journal, mergeMember, versionOf } from '../../rules/memberMerge';
import {
  fromMembershipRow,
  fromMembershipTransactionRow,
  toBalanceColumns,
  toMembershipRow,
} from '../../rules/memberRows';
import type { CompanyScope } from '../foundations/companyScope';
import { readAllRows, rowsOf } from '../foundations/fetchPaged';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';
import { warnOfBalance } from './balanceWarnings';
import { sendEntries } from './journalUpload';
import { isRecent, JOURNAL, MEMBERS, openMemberTables, pointsExpiryOf, unsentEntries, withOwner } from './memberTables';

// Several terminals change one balance. So each sends its difference, as an update on the row that it has just read.
// Entries go up before the balance that they explain: a terminal whose answer was lost can then tell the others'
// changes from its own.

/** A row that another terminal wrote first costs two. */
const MAX_ATTEMPTS = 10;
/** Another terminal may be between its entry and its balance, which will explain them. */
const PATIENCE_MS = 120_000;
/** An offline spell in between begins it anew: the other terminal may have been offline too. */
const LONGEST_PAUSE_MS = 60_000;
const JOURNAL_COLUMNS =
  'id, status, startDatetime, rewardReversedAt, rewardType, creditEarned, creditSpent, pointsEarned, pointsSpent';

const unsentMembers = ({ db }: Pick<Terminal, 'db'>) => unsentOf(db, 'Membership');

export const hasUnsentMembers = (terminal: Pick<Terminal, 'db'>) =>
  unsentMembers(terminal).exists() || unsentEntries(terminal).exists();

/** Over all outlets. */
async function readJournal(terminal: Terminal, scope: CompanyScope, memberId: string): Promise<Journal> {
  const buildPageQuery = () => scope.selectOwned(JOURNAL, JOURNAL_COLUMNS).eq('memberId', memberId);
  const rows = await readAllRows({ table: JOURNAL, buildPageQuery, cursorField: 'id' });
  const entries = rows.map((row) => fromMembershipTransactionRow(row, terminal.now()));
  const mayBeAhead = (entry: (typeof entries)[number]) =>
    isRecent(terminal, entry.rewardReversedAt ?? entry.startDatetime) &&
    (isReversed(entry) || !terminal.db.get('MembershipTransaction', entry.id)?.wasMadeHere);
  const inForce = entries.filter((entry) => !isReversed(entry));
  return {
    total: inForce.map(gainOf).reduce(plus, { credit: 0, points: 0 }),
    recent: entries.filter(mayBeAhead).map(gainOf),
  };
}

/** Puts this terminal's changes on top of the row, which settles an unanswered upload. */
function takeRow(terminal: Terminal, local: Membership, row: Row, journal: Journal): Membership {
  const pulled = fromMembershipRow(row, local.memberRegisteredAt);
  if (isUnexplained(local, pulled, journal)) askOn(terminal, local.id);
  const { member, unexplained, shortfall } = mergeMember(local, pulled, journal, pointsExpiryOf(terminal));
  const inDoubt = unexplained ? JSON.stringify([...doubtsOf(local), unexplained]) : local.inDoubt;
  const merged = terminal.db.write((tx) => tx.upsert('Membership', { ...member, inDoubt }));
  if (unexplained) warnOfBalance(terminal, merged, 'unexplained', unexplained);
  if (shortfall > 0) warnOfBalance(terminal, merged, 'shortfall', { ...NO_BALANCE, credit: shortfall });
  return merged;
}

/** No generation is asked: an unsent member outlasts a logout, and must know what has arrived. */
function noteSeen({ db }: Terminal, id: string, change: (seen: Seen, member: Membership) => Seen | null): void {
  const member = db.get('Membership', id);
  if (!member) return;
  const seen = change(seenOf(member), member);
  db.write((tx) => tx.update('Membership', id, { seen: seen && JSON.stringify(seen), isSynced: !seen }));
}

/** Throws until the question has been asked for long enough to give it up. */
function askOn(terminal: Terminal, id: string): void {
  const now = terminal.now().getTime();
  let since = now;
  noteSeen(terminal, id, (seen) => {
    const { asked } = seen.sent ?? {};
    if (asked && now - asked.last < LONGEST_PAUSE_MS) since = asked.since;
    return { ...seen, sent: seen.sent && { ...seen.sent, asked: { since, last: now } } };
  });
  if (now - since < PATIENCE_MS) throw new Error(`${MEMBERS}: another terminal is changing member ${id}`);
}

function updateOver(scope: CompanyScope, row: Row, values: Row) {
  let update = scope.from(MEMBERS).update(values).eq('id', row.id);
  for (const column of ['memberCredit', 'memberPoints', 'memberUpdatedAt']) {
    update = row[column] == null ? update.is(column, null) : update.eq(column, row[column]);
  }
  return update;
}

async function sendMember(
  terminal: Terminal,
  scope: CompanyScope,
  member: Membership,
  row: Row | undefined,
  journal: Journal,
) {
  const expiry = pointsExpiryOf(terminal);
  const over = row ? versionOf(fromMembershipRow(row, expiry.now)) : null;
  const changedAt = (member.memberUpdatedAt ?? member.memberRegisteredAt).getTime();
  const stamp = changedAt === over?.stamp ? changedAt + 1 : changedAt;
  const sent: UnansweredUpload = { balance: balanceOf(member), stamp, over, journal: journal.total };
  const request = row
    ? updateOver(scope, row, toBalanceColumns(member, stamp, expiry))
    : scope.from(MEMBERS).upsert(withOwner(scope, toMembershipRow(member, stamp, expiry)), { ignoreDuplicates: true });

  // On disk before it leaves: whether the answer is lost or the program killed, the change must not count twice.
  noteSeen(terminal, member.id, ({ base }) => ({ base: row ? base : NO_BALANCE, sent }));
  const isWritten = rowsOf(MEMBERS, await request.select('id')).length > 0;
  noteSeen(terminal, member.id, ({ base }, current) => {
    if (!isWritten) return { base, sent: { ...sent, journal: null } };
    return isAllIn(current, sent) ? null : { base: sent.balance };
  });
}

async function attemptUpload(terminal: Terminal, scope: CompanyScope, id: string): Promise<void> {
  const current = () => terminal.db.get('Membership', id);
  const before = current();
  if (!before) return;
  // With an upload unanswered, own entries would pass for the others'; a new member's would name nobody.
  const { sent, isNew } = seenOf(before);
  const holdsEntriesBack = sent !== undefined || isNew;
  const ownEntries = unsentEntries(terminal).where('memberId == $0', id);
  const tried = new Set(holdsEntriesBack ? [] : ownEntries.all());
  if (!holdsEntriesBack) await sendEntries(terminal, scope, id);
  const journal = await readJournal(terminal, scope, id);
  const [row] = rowsOf(MEMBERS, await scope.selectOwned(MEMBERS, '*').eq('id', id));
  scope.generation.assertCurrent();

  const local = current();
  if (!local) return;
  const member = row ? takeRow(terminal, local, row, journal) : local;
  // Entries that were held back, or made or refunded meanwhile, go first.
  const hasNewEntries = ownEntries.all().some((entry) => !tried.has(entry));
  if (!row || !(member.isSynced || hasNewEntries)) await sendMember(terminal, scope, member, row, journal);
}

/** In the members' turn. Sends the member's entries and changes, and leaves the member as the back end has them. */
export async function pushMember(terminal: Terminal, scope: CompanyScope, id: string): Promise<void> {
  const isUnsent = () => terminal.db.get('Membership', id)?.isSynced === false;
  const wasUnsent = isUnsent();
  let hasFailed = false;
  for (let attempt = 1; isUnsent(); attempt++) {
    if (attempt > MAX_ATTEMPTS) throw new Error(`${MEMBERS}: the change of member ${id} was not accepted`);
    try {
      await attemptUpload(terminal, scope, id);
    } catch (error) {
      // Read again at once: the sooner, the less likely another terminal has written meanwhile.
      if (hasFailed || !scope.generation.isCurrent()) throw error;
      hasFailed = true;
    }
  }
  if (wasUnsent) broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: [MEMBERS], id });
  await sendEntries(terminal, scope, id);
}

/** Sends every member and entry that waits. One that fails holds back no other; the first failure is thrown at the end. */
export async function pushUnsyncedMembersSupa(terminal: Terminal): Promise<void> {
  const { scope, runner } = await openMemberTables(terminal);
  const ofEntries = unsentEntries(terminal).select(['memberId']).all();
  const failures: unknown[] = [];
  for (const id of new Set([...unsentMembers(terminal).keys(), ...ofEntries.map(({ memberId }) => memberId)])) {
    try {
      await runner.run(() => (id ? pushMember(terminal, scope, id) : sendEntries(terminal, scope, null)));
    } catch (error) {
      failures.push(error);
      // On a dead line each member would wait out its own time limit, and a logout waits for them all.
      if (!scope.generation.isCurrent() || !(await terminal.backend.checkNetwork())) break;
    }
  }
  if (failures.length > 0) throw failures[0];
  scope.generation.assertCurrent();
  const isRefused = ({ id }: { id: string }) => terminal.db.get('MembershipTransaction', id)?.isSynced === false;
  if (ofEntries.some(isRefused)) throw new Error(`${JOURNAL}: not every entry could be uploaded`);
}
