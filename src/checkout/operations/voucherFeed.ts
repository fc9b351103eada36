/*
 * Gathers the facts by which vouchers are judged for the open bill, and keeps them fresh while a
 * checkout listens. `read` puts store, database and the back end's usage figures into one set of
 * facts, and `view` turns such a set into what the tiles show. After `start`, changes in the store
 * or the database are bundled into one `follow`, which pulls the copies of new holders, asks for
 * usage again if the question has changed, and calls the listener. `tell` ties these together: it
 * is set only while started, and the background work goes by it.
 */
import { shallowEqual } from 'react-redux';
import type { DatabaseReader, TransactionV2, Voucher } from '@/core/database';
import { createSerialRunner } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import { type RootState, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { fetchFromSupabase } from '@/sync/operations/vouchers/campaignPull';
import { syncMemberVouchersForMember } from '@/sync/operations/vouchers/memberVouchers';
import { fetchVoucherUsage } from '@/sync/operations/vouchers/voucherQuestions';
import { getAvailableCashback, usesOf } from '@/vouchers/operations/redemptions';
import { NO_CHOICE, refusalFor } from '@/vouchers/rules/choice';
import { parseRequestedVouchers, type ServerUsage, type UseFilter, type VoucherFacts } from '@/vouchers/rules/facts';
import { remainingUses, usableCopies } from '@/vouchers/rules/uses';
import { voucherRequiresMember } from '@/vouchers/rules/voucherRule';

/**
 * 'VoucherRedemption' isn't listed, because a change there must also empty the counts. `recount`
 * sees to that.
 */
const WATCHED_TYPES = ['Voucher', 'MemberVoucher', 'Membership', 'TransactionV2'] as const;

const watchedState = (state: RootState) => [
  state.openTrans,
  state.paymentPaidAmount,
  state.priceSummary,
  state.membership,
  state.voucherSummary,
  state.generalSetting.selectedOutlet_id,
];

/** It has served a paid part of the bill, or that part was voided and the back end has yet to give the copy back. */
function isCopySpent(db: DatabaseReader, bill: TransactionV2, copyId: string): boolean {
  // A successful use counts only if it belongs to a paid part of this very bill. A reversed one
  // counts only while the copy still reads 'used' and the reversal came after the bill began. Once
  // the status changes back, the copy can be requested again.
  const uses = db.query('VoucherRedemption').where('memberVoucherId == $0', copyId).all();
  const isUsedUp = db.get('MemberVoucher', copyId)?.status === 'used';
  return uses.some(({ rewardStatus, reversedAt, transactionId }) =>
    rewardStatus === 'success'
      ? bill.paidSplitTransIds.some((partId) => partId === transactionId)
      : isUsedUp && reversedAt !== null && reversedAt >= bill.startDatetime,
  );
}

function readBill(terminal: Terminal) {
  const { db, store } = terminal;
  const { openTrans, paymentPaidAmount, membership } = store.getState();
  const bill = db.get('TransactionV2', openTrans.transactionId);
  const requests = parseRequestedVouchers(bill?.requestedVouchers);
  const memberId = db.get('Membership', membership.loggedInMemberId)?.id ?? null;

  // A split with no lines chosen has nothing to price. `bases` is then null, which differs from a
  // base of 0.
  const hasFigures =
    bill?.status === 'Unpaid' && !(paymentPaidAmount.isSplit && paymentPaidAmount.splitTransItem.length === 0);
  // Priced anew: the store's summary follows a change only after the running block.
  const priced = hasFigures ? currentPriceSummary(terminal) : null;
  // `holderIds` names the logged-in member and the requesters once each, without nulls: member A
  // with requests by A and B gives [A, B]. Their copies are the ones `read` loads.
  return {
    billId: openTrans.transactionId,
    memberId,
    holderIds: [...new Set([memberId, ...requests.map((request) => request.memberId)].flatMap((id) => id || []))],
    requestedCopyIds: requests
      .map((request) => request.memberVoucherId)
      .filter((id) => membership.isMembershipEnabled && bill && !isCopySpent(db, bill, id)),
    bases: priced && { base: priced.voucherBaseCents, baseBeforeTax: priced.voucherBaseBeforeTaxCents },
  };
}

/** Reads what vouchers are judged by and, once started, keeps that current with the back end. It changes no bill. */
export function createVoucherFeed(terminal: Terminal) {
  const { db, store } = terminal;
  const campaigns = db.query('Voucher').sort('createdAt').live();
  const counts = new Map<string, number>();
  const usageRunner = createSerialRunner();
  // Kept with the member it was asked for. After a change of member, `read` gives null until the
  // new answer is in, so one member's figures are not taken for another's.
  let usage: { memberId: string | null; counts: ServerUsage | null } | undefined;
  let pullsRunning = 0;
  let tell: (() => void) | undefined;

  /** Every tile asks at every tap, and a count walks its index. */
  function countUses(filter: UseFilter): number {
    // All four parts of the filter belong in the key. Without `isSynced`, for example, synced and
    // unsynced uses would share one count.
    const key = `${filter.voucherId} ${filter.memberId} ${filter.memberVoucherId} ${filter.isSynced}`;
    const count = counts.get(key) ?? usesOf(db, filter).count();
    counts.set(key, count);
    return count;
  }

  function read(): VoucherFacts {
    const { generalSetting, membership, voucherSummary } = store.getState();
    const { holderIds, ...bill } = readBill(terminal);
    return {
      ...bill,
      vouchers: campaigns.current(),
      copies: db.query('MemberVoucher').where('memberId IN $0', holderIds).all(),
      outletId: generalSetting.selectedOutlet_id,
      now: terminal.now(),
      pointsRate: membership.pointsEarnRate,
      priorityOrder: voucherSummary.priorityOrder,
      usage: usage?.memberId === bill.memberId ? usage.counts : null,
      countUses,
    };
  }

  // Without arguments the facts are read at the time of the call. The functions returned go on
  // using those same facts, so a view kept for later doesn't follow the bill.
  function view(choice = NO_CHOICE, facts = read()) {
    return {
      vouchers: facts.vouchers,
      member: db.get('Membership', facts.memberId) ?? null,
      /** The base of after-tax vouchers. */
      grandTotal: facts.bases?.base ?? 0,
      memberCopies: usableCopies(facts),
      availableCashback: getAvailableCashback(db, facts.memberId, facts.now),
      isSyncing: pullsRunning > 0,
      requiresMember: voucherRequiresMember,
      refusalFor: (voucher: Voucher, copyId?: string) => refusalFor(choice, facts, voucher, copyId),
      getRemainingUses: (voucher: Voucher, copyId = choice.appliedCopies[voucher.id]) =>
        remainingUses(voucher, facts, copyId),
    };
  }

  const limitedIds = () =>
    campaigns.current().flatMap(({ id, isActive, isUnlimited }) => (isActive && !isUnlimited ? id : []));

  const refreshUsage = () =>
    usageRunner.runFull(async () => {
      if (!tell || !db.isOpen) return;
      const memberId = store.getState().membership.loggedInMemberId;
      // The member is noted before the wait. Should another log in meanwhile, the answer still
      // bears the name of the one it was asked for. The old figures stay until it arrives.
      usage = { memberId, counts: await fetchVoucherUsage(terminal, limitedIds(), memberId) };
      // The stop may have come during the wait, hence the second look at `tell`.
      tell?.();
    });

  /** Never fails. */
  async function pull(): Promise<void> {
    // A count and not a flag, since pulls can overlap: with two running, the first to end leaves
    // 1, and `isSyncing` stays true.
    pullsRunning++;
    tell?.();
    await fetchFromSupabase(terminal);
    pullsRunning--;
    tell?.();
    void refreshUsage();
  }

  /** `onChange` is called after the running block, the first time too. Returns the stop. */
  function start(onChange: () => void): () => void {
    const pulledHolders = new Set<string>();
    let askedAbout: unknown[] = [];
    let isDue = false;

    function follow(): void {
      // Reset before anything else, so that a change made by `onChange` itself queues another run.
      isDue = false;
      // A run that was queued before the stop ends here.
      if (tell !== schedule || !db.isOpen) return;
      const { memberId, holderIds } = readBill(terminal);
      for (const id of holderIds) if (!pulledHolders.has(id)) void syncMemberVouchersForMember(terminal, id);
      // The set is made anew and not added to. A member who logs out and back in has therefore
      // left it, and their copies are pulled again.
      pulledHolders.clear();
      for (const id of holderIds) pulledHolders.add(id);
      // The answer depends on the member and the limited vouchers alone, so other changes ask
      // nothing. The list has at least one entry, even if that is null, so the first run always
      // differs from the empty `askedAbout`.
      const question = [memberId, ...limitedIds()];
      if (!shallowEqual(question, askedAbout)) void refreshUsage();
      askedAbout = question;
      onChange();
    }

    function schedule(): void {
      // Ten changes in one block queue a single `follow`, which then sees the state that all of
      // them left.
      if (!isDue) queueMicrotask(follow);
      isDue = true;
    }

    function recount(): void {
      // Must come before the next read, or the tiles would show uses left from before the
      // redemption.
      counts.clear();
      schedule();
      void refreshUsage();
    }

    // Redemptions written while nothing was listening have not emptied the counts.
    counts.clear();
    tell = schedule;
    // Comes after `tell` is set: the pull calls it at once, and that queues the first `onChange`,
    // which already finds `isSyncing` true.
    void pull();
    return stopAll(
      watchStore(store, watchedState, schedule),
      ...WATCHED_TYPES.map((type) => db.onChange(type, schedule)),
      db.onChange('VoucherRedemption', recount),
      () => {
        tell = undefined;
      },
    );
  }

  return { read, view, start, pull, refreshUsage };
}
