/*
 * Brings the cashback left on rewards into line with membership entries that were just uploaded.
 * `settleCashback` collects the rewards that the entries name, works out for each what was spent
 * and given back, and has `writeLeft` change the reward's row, with `readSpent` as the check for
 * entries sent before. Anything spent beyond the reward becomes a staff warning, and the local
 * redemption is refreshed when nothing unsent depends on it.
 */
import type { MembershipTransaction } from '@/core/database';
import { sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { cashbackIdsOf, NO_BALANCE } from '@/members/rules/balance';
import { renewedExpiry } from '@/vouchers/operations/redemptions';
import { type Row, textOf } from '../../rules/columns';
import { fromMembershipTransactionRow } from '../../rules/memberRows';
import { mapRedemptionFromServer } from '../../rules/voucherRows';
import type { CompanyScope } from '../foundations/companyScope';
import { readAllRows, rowsOf } from '../foundations/fetchPaged';
import { openTable } from '../foundations/tableTurns';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';
import { REDEMPTIONS } from '../vouchers/redemptionUpload';
import { warnOfBalance } from './balanceWarnings';
import { JOURNAL, unsentEntries } from './memberTables';

const MAX_ATTEMPTS = 10;
const USE_COLUMNS = 'id, payments';

const isUseOf = (id: string) => (payment: MembershipTransaction['payments'][number]) => payment.cashbackId === id;

/** What the journal in the back end says was spent of a reward, over all terminals. */
async function readSpent({ now }: Terminal, scope: CompanyScope, reward: Row): Promise<number> {
  const buildPageQuery = () => scope.selectOwned(JOURNAL, USE_COLUMNS).eq('memberId', reward.memberId);
  const rows = await readAllRows({ table: JOURNAL, buildPageQuery, cursorField: 'id' });
  const uses = rows
    .flatMap((row) => fromMembershipTransactionRow(row, now()).payments)
    .filter(isUseOf(String(reward.id)));
  // A returned use no longer counts: uses of 6 and 4, the 4 returned, make 6 spent.
  return sumBy(
    uses.filter(({ isReturned }) => !isReturned),
    ({ payAmt }) => payAmt,
  );
}

interface RewardChange {
  spent: number;
  returned: number;
  /** The row may have some of it already, so the journal has the last word. */
  mayBeThere: boolean;
}

/** Gives the reward's row as it is afterwards, and what was spent beyond it. */
async function writeLeft(terminal: Terminal, scope: CompanyScope, id: string, change: RewardChange) {
  for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt++) {
    const [row] = rowsOf(REDEMPTIONS, await scope.selectOwned(REDEMPTIONS, '*').eq('id', id));
    // Without a successful reward there is nothing to take from, so all of it counts as overspent;
    // the caller limits Infinity to what the entries used.
    if (row?.rewardStatus !== 'success') return { row, overspent: Infinity };
    const reward = mapRedemptionFromServer(row);
    const given = reward.finalRewardAmount;
    // A row without an amount has not been drawn on yet and holds the full reward.
    const held = reward.cashbackAmount ?? given;
    // Programs that do not name their uses have only lowered the row, so it is the row that a use comes off.
    const changed = held + change.returned - change.spent;
    // Say 10 was given, 4 is held and a use of 6 is returned: 10 is left. Sent again, 10 + 6 would
    // make 16, but the journal shows nothing spent and caps it at 10.
    const left = change.mayBeThere ? Math.min(changed, given - (await readSpent(terminal, scope, row))) : changed;
    // Holding 3 and spending 5 leaves -2: the row gets 0 and 2 is overspent.
    const overspent = Math.max(0, -left);
    const cashbackAmount = Math.max(0, left);
    if (cashbackAmount === held) return { row, overspent };
    const expiry = change.returned > 0 ? renewedExpiry(reward, terminal.now()) : reward.cashbackExpiresAt;
    const update = scope
      .from(REDEMPTIONS)
      .update({
        cashbackAmount,
        cashbackStatus: cashbackAmount > 0 ? 'pending' : 'spent',
        cashbackExpiresAt: expiry?.toISOString() ?? null,
      })
      .eq('id', id)
      .eq('rewardStatus', 'success');
    // The update applies only if the amount is still the one read above. If another terminal was
    // faster, no row comes back and the loop starts over from a fresh read. Null needs `is`, since
    // in SQL nothing equals null.
    const over = row.cashbackAmount == null ? update.is('cashbackAmount', null) : update.eq('cashbackAmount', held);
    const [written] = rowsOf(REDEMPTIONS, await over.select('*'));
    if (written) return { row: written, overspent };
  }
  throw new Error(`${REDEMPTIONS}: what is left of cashback ${id} was not accepted`);
}

/**
 * For entries that the back end has just taken. Of those that it had before, what is left follows from the journal, so
 * that sending them again takes and gives nothing twice.
 */
export async function settleCashback(
  terminal: Terminal,
  scope: CompanyScope,
  sent: readonly MembershipTransaction[],
  isNew: (entry: MembershipTransaction) => boolean,
): Promise<void> {
  // A set, so a reward named by several entries is settled once, with their sums.
  const ids = new Set(sent.flatMap(cashbackIdsOf));
  if (ids.size === 0) return;
  const { runner } = await openTable(terminal, REDEMPTIONS);
  await runner.run(async () => {
    for (const id of ids) {
      const entries = sent.filter((entry) => cashbackIdsOf(entry).includes(id));
      const amountIn = (some: typeof entries, isReturned: boolean) =>
        sumBy(
          some.flatMap(({ payments }) => payments.filter(isUseOf(id))).filter((use) => !!use.isReturned === isReturned),
          ({ payAmt }) => payAmt,
        );
      const [known, added] = [entries.filter((entry) => !isNew(entry)), entries.filter(isNew)];
      // A new entry's returned uses are left out, as their spending was never taken off the row. A
      // known entry's spending is left to the journal, and only its returns are added.
      const change = { spent: amountIn(added, false), returned: amountIn(known, true), mayBeThere: known.length > 0 };
      const { row, overspent } = await writeLeft(terminal, scope, id, change);
      scope.generation.assertCurrent();
      // These entries answer for no more than they used themselves: with 5 used and 2 overspent, 2
      // is reported; with the reward gone, 5.
      const credit = Math.min(overspent, amountIn(entries, false));
      const member = terminal.db.get('Membership', textOf(row?.memberId));
      if (member && credit > 0) warnOfBalance(terminal, member, 'cashbackShortfall', { ...NO_BALANCE, credit });
      // The back end's row lacks uses that still wait here, so storing it would make spent
      // cashback look available again.
      const isUsedAgain = unsentEntries(terminal)
        .all()
        .some((entry) => !sent.includes(entry) && cashbackIdsOf(entry).includes(id));
      const stored = terminal.db.get('VoucherRedemption', id);
      if (row && stored?.isSynced && !isUsedAgain)
        terminal.db.write((tx) => tx.upsert('VoucherRedemption', mapRedemptionFromServer(row)));
    }
  });
  broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: [REDEMPTIONS] });
}
