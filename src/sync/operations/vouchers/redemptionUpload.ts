import { dataOrThrow } from '@/core/backend';
import { unsentOf, type VoucherRedemption } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { mayHaveComeSecond } from '@/sales/operations/billBookings';
import { BY_SECOND_PAYMENT } from '@/vouchers/operations/redemptions';
import { isSecondPayment } from '../../rules/billMerge';
import type { Row } from '../../rules/columns';
import { versionsOfBill } from '../../rules/versions';
import { toSupabaseRedemption } from '../../rules/voucherRows';
import { warnOfBill, warnStaff } from '../activity/staffWarnings';
import { type RowWriter, sendPastRefusals } from '../bills/guardedWrites';
import type { CompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { logFailure, reportSyncFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';
import { syncMemberVouchersForMember } from './memberVouchers';
import { MISSING, redeemVouchers, reverseVoucherRedemptions } from './procedures';

export const REDEMPTIONS = 'voucher_redemption';

interface Entry {
  record: VoucherRedemption;
  row: Row;
}

/** Gives the ids of those that the back end took. */
type Send = (scope: CompanyScope, entries: Entry[]) => Promise<string[]>;

const idsOf = (entries: Entry[]) => entries.map(({ record }) => record.id);

const unsentRedemptions = ({ db }: Pick<Terminal, 'db'>) => unsentOf(db, 'VoucherRedemption');

export const hasUnsentRedemptions = (terminal: Pick<Terminal, 'db'>) => unsentRedemptions(terminal).exists();

const upsertPlainly: Send = async (scope, entries) => {
  const owner = scope.schema === SHARED_SCHEMA && scope.ownerId ? { owned_user_id: scope.ownerId } : {};
  const rows = entries.map(({ row }) => ({ ...row, ...owner }));
  dataOrThrow(REDEMPTIONS, await scope.from(REDEMPTIONS).upsert(rows, { onConflict: 'id' }));
  return idsOf(entries);
};

/** Undoes neither a reversal nor a spending of cashback that another terminal has sent meanwhile. */
async function updateKnown(scope: CompanyScope, { record, row }: Entry): Promise<void> {
  const update = scope.from(REDEMPTIONS).update(row).eq('id', record.id).eq('rewardStatus', 'success');
  const { cashbackAmount } = record;
  const isNoLess = `cashbackAmount.is.null,cashbackAmount.gte.${cashbackAmount}`;
  dataOrThrow(REDEMPTIONS, await (cashbackAmount === null ? update : update.or(isNoLess)));
}

/** A refund's uses can go up before its bill, whose upload would find this out. */
async function cameSecond(terminal: Terminal, scope: CompanyScope, billId: string): Promise<boolean> {
  const bill = terminal.db.get('TransactionV2', billId);
  if (!bill || !mayHaveComeSecond(terminal, bill)) return false;
  const [row] = rowsOf('transactions', await scope.selectOwned('transactions', '*').eq('transaction_id', billId));
  return row !== undefined && isSecondPayment(versionsOfBill(bill, row, terminal.now()));
}

/** A copy that its guest's own bill holds has "no_uses_left" for the parts of that bill. */
const hadNoUsesLeft = ({ memberVoucherId }: VoucherRedemption, reason?: string | null) =>
  reason === (memberVoucherId ? 'member_voucher_used' : 'no_uses_left');

/** Another terminal took the last use, and this one did not hear of it. Of a second payment the bill's banner tells. */
async function warnOfUsedUp(terminal: Terminal, scope: CompanyScope, use: VoucherRedemption): Promise<void> {
  const { id, voucherId, voucherTitle, memberId, transactionId, receiptNo } = use;
  if (transactionId && (await cameSecond(terminal, scope, transactionId).catch(() => false))) return;
  warnStaff(terminal, {
    title: i18n.t('notifier.voucherUsedUp', { title: voucherTitle ?? '' }),
    description: i18n.t('notifier.voucherUsedUpHere', { receiptNo: receiptNo ?? '' }),
    errorCode: 'voucher_used_up',
    metadata: { redemptionId: id, voucherId, memberId, transactionId },
  });
}

const sendUses =
  (terminal: Terminal, offline: boolean): Send =>
  async (scope, entries) => {
    const rows = entries.map(({ row }) => row);
    const answer = await redeemVouchers(scope, rows, { offline });
    if (answer === MISSING) return upsertPlainly(scope, entries);
    const taken: Entry[] = [];
    for (const entry of entries) {
      const result = answer.results.find(({ id }) => id === entry.record.id);
      if (result?.existing) await updateKnown(scope, entry);
      if (result?.existing || (result && answer.saved && result.reason !== 'unknown_voucher')) taken.push(entry);
      if (answer.saved && hadNoUsesLeft(entry.record, result?.reason))
        await warnOfUsedUp(terminal, scope, entry.record);
    }
    return idsOf(taken);
  };

/**
 * The procedure takes all uses of a bill, so it serves a second payment's only while no others are there. Gives those
 * whose member's copy stays counted although the other payment may not have used it up.
 */
async function giveCopiesBack({ db }: Terminal, scope: CompanyScope, billId: string, own: VoucherRedemption[]) {
  const ofCopies = own.filter(({ memberVoucherId }) => memberVoucherId);
  if (ofCopies.length === 0) return [];
  const query = scope.selectOwned(REDEMPTIONS, 'id, memberVoucherId').eq('transactionId', billId);
  const inForce = rowsOf(REDEMPTIONS, await query.eq('rewardStatus', 'success'));
  const counted = ofCopies.filter(({ id }) => inForce.some((row) => row.id === id));
  const others = inForce.filter((row) => !own.some(({ id }) => id === row.id));
  if (others.length === 0) {
    if (counted.length > 0) await reverseVoucherRedemptions(scope, billId, BY_SECOND_PAYMENT);
    return [];
  }
  const isUsedUpAnyway = ({ memberVoucherId }: VoucherRedemption) =>
    db.get('MemberVoucher', memberVoucherId)?.usesTotal === 1 &&
    others.some((row) => row.memberVoucherId === memberVoucherId);
  return counted.filter((use) => !isUsedUpAnyway(use));
}

/** The procedure comes first: it alone gives a member's copy back, and only for rows that it finds still in force. */
const sendReversals =
  (terminal: Terminal): Send =>
  async (scope, entries) => {
    const records = entries.map(({ record }) => record);
    const keptCopies: VoucherRedemption[] = [];
    for (const billId of new Set(records.flatMap(({ transactionId }) => transactionId || []))) {
      const own = records.filter(({ transactionId }) => transactionId === billId);
      const refunded = own.find(({ reversedBy }) => reversedBy !== BY_SECOND_PAYMENT);
      if (refunded && !(await cameSecond(terminal, scope, billId)))
        await reverseVoucherRedemptions(scope, billId, refunded.reversedBy);
      else keptCopies.push(...(await giveCopiesBack(terminal, scope, billId, own)));
    }
    const taken = await upsertPlainly(scope, entries);
    for (const use of keptCopies)
      warnOfBill(terminal, use, i18n.t('notifier.secondVoucher', { title: use.voucherTitle ?? '' }));
    return taken;
  };

/** One upload at a time, so that a reversal never overtakes its redemption. Gives how many stayed behind. */
async function pushRedemptions(terminal: Terminal, justPaidBillId?: string): Promise<number> {
  const { db } = terminal;
  const { scope, runner } = await openTable(terminal, REDEMPTIONS);
  const accepted = new Set<VoucherRedemption>();

  async function sendAll(records: VoucherRedemption[], send: Send): Promise<void> {
    const writer: RowWriter = {
      scope,
      target: { table: REDEMPTIONS, keyColumn: 'id' },
      onAccepted(ids) {
        scope.generation.assertCurrent();
        db.write((tx) => {
          for (const record of records.filter(({ id }) => ids.includes(id))) {
            accepted.add(record);
            if (tx.get('VoucherRedemption', record.id) === record)
              tx.update('VoucherRedemption', record.id, { isSynced: true });
          }
        });
      },
      onRefused: (_id, error) => reportSyncFailure('push', 'voucherRedemptions', error),
    };
    for (const chunk of chunksOf(records.map(({ id }) => id))) {
      const entries = records
        .filter(({ id }) => chunk.includes(id))
        .map((record) => ({ record, row: toSupabaseRedemption(record) }));
      await sendPastRefusals(writer, entries, (some) => send(scope, some));
    }
  }

  try {
    return await runner.run(async () => {
      scope.generation.assertCurrent();
      const due = unsentRedemptions(terminal).all();
      const uses = due.filter(({ rewardStatus }) => rewardStatus === 'success');
      // First, so that a use that was given back is free for the bill that has taken it since.
      const reversals = due.filter((record) => !uses.includes(record));
      await sendAll(reversals, sendReversals(terminal)).catch((error) =>
        logFailure('reverse_voucher_redemptions failed:', error),
      );
      for (const use of uses) if (use.transactionId === justPaidBillId) await sendAll([use], sendUses(terminal, false));
      // The bill is paid, so what the back end has just refused is a fact all the same.
      const rest = uses.filter((use) => !accepted.has(use));
      await sendAll(rest, sendUses(terminal, true));
      return due.length - accepted.size;
    });
  } finally {
    if (accepted.size > 0 && scope.generation.isCurrent()) {
      broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: [REDEMPTIONS] });
      const holders = [...accepted].flatMap(({ memberVoucherId, memberId }) => (memberVoucherId && memberId) || []);
      await Promise.all([...new Set(holders)].map((memberId) => syncMemberVouchersForMember(terminal, memberId)));
    }
  }
}

/** The redemptions' step of the full push. */
export async function pushUnsyncedRedemptionsSupa(terminal: Terminal): Promise<void> {
  const left = await pushRedemptions(terminal);
  if (left > 0) throw new Error(`${left} voucher redemption(s) could not be uploaded`);
}

/** Never fails: what does not go now goes with the next push. */
export async function tryPushRedemptions(terminal: Terminal, justPaidBillId?: string): Promise<void> {
  try {
    if (terminal.backend.isAppOnline() && hasUnsentRedemptions(terminal))
      await pushRedemptions(terminal, justPaidBillId);
  } catch (error) {
    logFailure('upsertRedemption sync error:', error);
  }
}
