/*
 * Plays whole voucher flows on one or two terminals against a simulated back end, then compares
 * the terminals' databases with the remote rows. Faults make a chosen request fail, wait or lose
 * its answer, so the order of the steps within a test matters. Sales made through `sell` happen
 * offline and stay unsent until the test pushes them. Tests that start the voucher uploads let
 * payments, refunds and voids send by themselves, and so poll for the result.
 */
import { checkOpenBill, order, pay } from '@tests/support/cafe';
import { collectNotices } from '@tests/support/printingCafe';
import { type CafeTerminal, PATIENT, push } from '@tests/support/twoTerminals';
import { openCheckoutVouchers, openVoucherCafe, REDEEM_PATH } from '@tests/support/vouchers';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { selectCashback } from '@/checkout/operations/memberChoices';
import { SET_LOGGED_IN_MEMBER } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction } from '@/sales/operations/completion';
import { getAvailableCashback } from '@/vouchers/operations/redemptions';
import { syncTransactionsSupa_byId } from '../bills/billPull';
import { pushUnsyncedMembersSupa } from '../members/memberUpload';
import { syncVoucherSupaById, syncVouchersSupa } from './campaignPull';
import {
  giveMemberVoucher,
  revokeMemberVoucher,
  syncMemberVoucherById,
  syncMemberVouchersSupa,
} from './memberVouchers';
import { pullNewestRedemptions, syncVoucherRedemptionsSupa } from './redemptionPull';
import { hasUnsentRedemptions, pushUnsyncedRedemptionsSupa } from './redemptionUpload';
import { startVoucherUploads } from './startVoucherUploads';

const FIVE_OFF = { title: 'Five', discountAmount: 500 };
const REVERSE_PATH = '/rest/v1/rpc/reverse_voucher_redemptions';
/**
 * Takes fractions, and negative numbers for times ahead: -31 is 31 days from now.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
const usesOn = ({ db }: Terminal) => db.query('VoucherRedemption').all();

/** Sells offline, so that each test says when things go up. */
async function sell(terminal: CafeTerminal, voucherId: string): Promise<string> {
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  // Down before the checkout opens, so neither a question about the voucher nor the payment's own
  // upload can reach the back end.
  await terminal.setNetwork('down');
  const vouchers = openCheckoutVouchers(terminal);
  vouchers.addVoucher(voucherId);
  const { id } = pay(terminal);
  vouchers.close();
  await terminal.setNetwork('up');
  return id;
}

beforeEach(() => {
  // The staged failures are logged as errors, which would clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Vitest runs a function returned from `beforeEach` after the test, so the spy does not outlive
  // it.
  return () => vi.restoreAllMocks();
});

describe('campaigns', () => {
  it('are read past the row limit and past a bad row, and deleted only after a complete read', async () => {
    const many = Array.from({ length: 1001 }, () => FIVE_OFF);
    // One row has an id that is no UUID. The count of 1001 shows that it is left out without
    // stopping the sound rows behind it.
    const { a, world, company } = await openVoucherCafe([{ id: 'no-uuid' }, ...many]);
    const count = () => a.db.query('Voucher').count();
    expect(count()).toBe(1001);
    // The first request passes and the next one is dropped, so the read breaks off halfway. If the
    // sync deleted what it had not seen by then, the count would fall below 1001.
    world.addFault({ path: '/rest/v1/vouchers', kind: 'drop', after: 1, times: 1 });
    await expect(syncVouchersSupa(a)).rejects.toThrow();
    expect(count()).toBe(1001);
    // Now the read is complete and empty, which is the case that may delete everything.
    world.remove(company, 'vouchers');
    await syncVouchersSupa(a);
    expect(count()).toBe(0);
  });

  it('follow a notice about one of them, but not to an older state', async () => {
    // The stored campaign is two days old. A remote state of three days ago must lose against it,
    // and one of yesterday must win.
    const { a, world, company, voucherId } = await openVoucherCafe([{ ...FIVE_OFF, updatedAt: daysAgo(2) }]);
    const titleAfter = async (title: string, age: number) => {
      world.update(company, 'vouchers', {}, { title, updatedAt: daysAgo(age) });
      await syncVoucherSupaById(a, voucherId);
      return a.db.get('Voucher', voucherId)?.title;
    };
    expect([await titleAfter('Older', 3), await titleAfter('Newer', 1)]).toEqual(['Five', 'Newer']);
    world.remove(company, 'vouchers');
    // The update inside `titleAfter` finds no row any more, so the notice leads to a missing
    // campaign, and the local one goes.
    expect(await titleAfter('Gone', 0)).toBeUndefined();
  });
});

describe('redemptions', () => {
  it('are pulled for half a year and while cashback is pending; the newest 1000 for a checkout', async () => {
    const { a, world, company, voucherId } = await openVoucherCafe([FIVE_OFF]);
    // The window is 180 days: 179 lies inside and 181 outside. The row of 400 days ago comes in
    // through its pending cashback alone, and the last one has an unusable id.
    world.seed(company, 'voucher_redemption', [
      ...Array.from({ length: 1001 }, () => ({ voucherId, redeemedAt: daysAgo(179) })),
      { voucherId, redeemedAt: daysAgo(181) },
      { voucherId, redeemedAt: daysAgo(400), cashbackStatus: 'pending' },
      { id: 'no-uuid', voucherId, redeemedAt: daysAgo(179.5) },
    ]);
    // One request brings the newest 1000, all of them from the 1001 rows of 179 days ago.
    await pullNewestRedemptions(a);
    expect(usesOn(a)).toHaveLength(1000);
    await syncVoucherRedemptionsSupa(a);
    // The 1001 recent rows and the old pending one make 1002; the row of 181 days ago and the bad
    // one stay out.
    expect(usesOn(a)).toHaveLength(1002);
  });

  it('stay reversed when the refund comes while they are on their way', async () => {
    const { a, world, voucherId, remoteUses } = await openVoucherCafe([FIVE_OFF]);
    const billId = await sell(a, voucherId);
    // The back end stores the use but its answer waits, which leaves time for a refund in between.
    world.addFault({ path: REDEEM_PATH, kind: 'hold', times: 1 });
    const first = pushUnsyncedRedemptionsSupa(a);
    await expect.poll(remoteUses, PATIENT).toHaveLength(1);
    updateTransactionStatus(a, billId, 'Refunded');
    world.releaseAnswers();
    await first;
    // The refund has replaced the record that was sent, so the late answer must not mark the new
    // one as synced. Otherwise the reversal would never go up.
    expect(hasUnsentRedemptions(a)).toBe(true);

    // Two failures are needed: one for this push, and one for the push with which the following
    // pull ends.
    world.addFault({ path: REVERSE_PATH, kind: 'status', status: 503, times: 2 });
    await expect(pushUnsyncedRedemptionsSupa(a)).rejects.toThrow('1 voucher redemption(s) could not be uploaded');
    await syncVoucherRedemptionsSupa(a);
    // The pull has read the remote row as still in force, but a local change that waits for upload
    // is not overwritten.
    expect([usesOn(a)[0]?.rewardStatus, remoteUses()[0]?.rewardStatus]).toEqual(['reversed', 'success']);
    await pushUnsyncedRedemptionsSupa(a);
    expect(remoteUses()).toMatchObject([{ rewardStatus: 'reversed', reversedBy: 'Cashier' }]);
  });

  it("do not undo another terminal's refund when they are sent again after a lost answer", async () => {
    const { a, b, world, voucherId, remoteUses } = await openVoucherCafe([FIVE_OFF]);
    const billId = await sell(a, voucherId);
    await push(a);
    // The use is stored remotely while `a` takes it for unsent and will send it again.
    world.addFault({ path: REDEEM_PATH, kind: 'loseAnswer', times: 1 });
    await expect(pushUnsyncedRedemptionsSupa(a)).rejects.toThrow();
    // `b` has the bill but not its redemption, so its refund reverses by bill id through the
    // procedure.
    onTestFinished(startVoucherUploads(b));
    await syncTransactionsSupa_byId(b, billId);
    updateTransactionStatus(b, billId, 'Refunded');
    await expect.poll(remoteUses, PATIENT).toMatchObject([{ rewardStatus: 'reversed' }]);

    // The back end reports the row as existing, and the update that follows touches just rows
    // still in force. The reversed row stays as it is, and `a` may count its use as sent and pull
    // the reversal.
    await pushUnsyncedRedemptionsSupa(a);
    await pullNewestRedemptions(a);
    expect([...remoteUses(), ...usesOn(a)].map(({ rewardStatus }) => rewardStatus)).toEqual(['reversed', 'reversed']);
  });

  it('are reversed when they reach a terminal that has refunded their bill already', async () => {
    const { a, b, voucherId, remoteUses } = await openVoucherCafe([FIVE_OFF]);
    const billId = await sell(a, voucherId);
    await push(a);
    await syncTransactionsSupa_byId(b, billId);
    updateTransactionStatus(b, billId, 'Refunded');
    // The pull reverses new redemptions of a refunded bill just when that bill is synced, so the
    // refund has to go up first.
    await push(b);
    await pushUnsyncedRedemptionsSupa(a);
    // Finds the use of a bill refunded here, reverses it locally, and sends the reversal in the
    // push at its end.
    await pullNewestRedemptions(b);
    expect(remoteUses()).toMatchObject([{ rewardStatus: 'reversed' }]);
  });

  it('go row by row, with their owner, to a shared back end that lacks the procedures and refuses one', async () => {
    const { a, world, company, voucherId, remoteUses } = await openVoucherCafe([FIVE_OFF], { schema: 'app_public' });
    // Three sales, of which the third needs no name: it is the one that goes up undisturbed.
    const [refunded, refused] = [await sell(a, voucherId), await sell(a, voucherId), await sell(a, voucherId)];
    updateTransactionStatus(a, refunded, 'Refunded');
    // This code marks a procedure as missing, so both uses and reversals fall back to a plain
    // upsert.
    world.addFault({ path: '/rest/v1/rpc/', kind: 'status', status: 404, body: { code: 'PGRST202', message: 'no' } });
    world.addFault({ path: '/rest/v1/voucher_redemption', kind: 'refuseRow', where: { transactionId: refused } });
    await expect(pushUnsyncedRedemptionsSupa(a)).rejects.toThrow('1 voucher redemption(s)');
    expect(remoteUses()).toMatchObject([{ rewardStatus: 'reversed' }, { owned_user_id: company.userId }]);
    // The refused row stays unsent without holding back the ones beside it.
    expect(usesOn(a).map(({ isSynced }) => isSynced)).toEqual([true, false, true]);
  });

  it('count although another terminal took the last use after the check', async () => {
    const { a, b, voucherId, remoteUses } = await openVoucherCafe([{ ...FIVE_OFF, isUnlimited: false, uses: 1 }]);
    await sell(b, voucherId);
    await pushUnsyncedRedemptionsSupa(b);
    onTestFinished(startVoucherUploads(a));
    order(a, 1, { itemId: 'rice', qty: 1 });
    openCheckoutVouchers(a).addVoucher(voucherId);
    pay(a);
    // The first send for a bill just paid may be refused, as the single use is gone. The same run
    // then sends it again as an offline fact, so a voucher with one use ends up with two rows.
    await expect.poll(remoteUses, PATIENT).toHaveLength(2);
  });

  it('take cashback off what another program, which names no uses, has left of it', async () => {
    const { a, world, company, voucherId, memberId, remoteUses } = await openVoucherCafe([
      { campaignType: 'cashback', discountAmount: 2000 },
    ]);
    a.store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
    await sell(a, voucherId);
    await pushUnsyncedRedemptionsSupa(a);
    // Written straight to the remote row, without a use that explains the drop from 2000 to 1000.
    // The terminal has to go on from the 1000.
    world.update(company, 'voucher_redemption', { id: remoteUses()[0]!.id }, { cashbackAmount: 1000 });
    await pullNewestRedemptions(a);
    const leftAfter = async (price: number) => {
      order(a, 2, { itemId: 'rice', qty: 1, price });
      selectCashback(a, true);
      const { id } = completeTransaction(a, checkOpenBill(a));
      await push(a);
      await pushUnsyncedMembersSupa(a);
      return [id, remoteUses()[0]?.cashbackAmount] as const;
    };
    const [billId, left] = await leftAfter(600);
    // 1000 less 600 leaves 400, and 400 less 400 leaves 0.
    expect([left, (await leftAfter(400))[1]]).toEqual([400, 0]);
    updateTransactionStatus(a, billId, 'Refunded');
    await pushUnsyncedMembersSupa(a);
    // The refunded bill had spent 600. From 0 the amount goes back to 600, and the cashback can be
    // spent again.
    expect(remoteUses()).toMatchObject([{ cashbackAmount: 600, cashbackStatus: 'pending' }]);
  });

  it('share one cashback among terminals, where each use counts once and a refund gives it back once', async () => {
    const { a, b, world, voucherId, memberId, remoteUses } = await openVoucherCafe([
      { campaignType: 'cashback', discountAmount: 1000 },
    ]);
    for (const { store } of [a, b]) store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
    const notices = collectNotices();
    const earningBillId = await sell(a, voucherId);
    await pushUnsyncedRedemptionsSupa(a);
    await pullNewestRedemptions(b);
    const leftOn = (terminal: Terminal) => getAvailableCashback(terminal.db, memberId, terminal.now())?.cashbackAmount;
    function spend(terminal: Terminal, price: number) {
      order(terminal, 2, { itemId: 'rice', qty: 1, price });
      selectCashback(terminal, true);
      const { id } = completeTransaction(terminal, checkOpenBill(terminal));
      selectCashback(terminal, false);
      return id;
    }
    const billId = spend(a, 400);
    spend(b, 500);
    // Neither terminal knows of the other's spending yet: 1000 less 400 on `a`, 1000 less 500 on
    // `b`.
    expect([leftOn(a), leftOn(b)]).toEqual([600, 500]);
    // The back end takes the change but `a` does not learn of it, so `a` sends the same use again
    // below.
    world.addFault({ path: '/rest/v1/voucher_redemption', method: 'PATCH', kind: 'loseAnswer', times: 1 });
    await pushUnsyncedMembersSupa(a).catch(() => {});
    for (const terminal of [b, a]) await pushUnsyncedMembersSupa(terminal);
    // 1000 less 400 less 500 is 100. Had the repeated 400 counted twice, the cashback could not
    // have covered it.
    expect(remoteUses()).toMatchObject([{ cashbackAmount: 100, cashbackStatus: 'pending' }]);

    await push(a);
    updateTransactionStatus(a, billId, 'Refunded');
    // Just a lower bound for now; the exact amount is compared once both terminals have pulled.
    expect(leftOn(a)).toBeGreaterThanOrEqual(500);
    world.addFault({ path: '/rest/v1/voucher_redemption', method: 'PATCH', kind: 'loseAnswer', times: 1 });
    // The first round loses its answer and the second repeats it. Given back once, 100 and 400
    // make 500; given back twice, it would be 900.
    for (const _ of [1, 2]) await pushUnsyncedMembersSupa(a).catch(() => {});
    for (const terminal of [a, b]) await pullNewestRedemptions(terminal);
    expect([remoteUses()[0]?.cashbackAmount, leftOn(a), leftOn(b), notices]).toEqual([500, 500, 500, []]);

    updateTransactionStatus(a, earningBillId, 'Refunded');
    await pushUnsyncedRedemptionsSupa(a);
    // `b` has not pulled since the earning bill was refunded, so it still offers 500 and lets 300
    // of it be spent. The upload finds this out, and the notice names the 300 as 3.00.
    spend(b, 300);
    await pushUnsyncedMembersSupa(b);
    expect(notices.join()).toMatch(/3\.00 more cashback/);
  });
});

describe("members' copies", () => {
  it('are given and revoked through the dashboard, and forgotten a month after they ended', async () => {
    const { a, world, company, voucherId, memberId } = await openVoucherCafe([FIVE_OFF]);
    const copies = () => a.db.query('MemberVoucher').all();
    for (const _ of [1, 2]) expect(await giveMemberVoucher(a, voucherId, memberId, 'Aida')).toBeNull();
    const [first = '', second = ''] = copies().map(({ id }) => id);
    expect(await revokeMemberVoucher(a, first, 'Aida')).toBeNull();
    // A copy can be revoked once; the second attempt gives the reason as text instead of throwing.
    expect(await revokeMemberVoucher(a, first, 'Aida')).toBe('No such active voucher');
    expect(copies()).toMatchObject([{ status: 'revoked' }, { status: 'active' }]);

    world.remove(company, 'member_vouchers');
    // With the clock 31 days ahead, the revoked copy ended more than a month ago and is dropped.
    // The active one stays although the remote table is empty: its absence from this pull does not
    // delete it.
    await syncMemberVouchersSupa({ ...a, now: () => new Date(daysAgo(-31)) });
    expect(copies()).toMatchObject([{ id: second }]);
    // Asked for by its id, a copy that the back end no longer has is removed.
    await syncMemberVoucherById(a, second);
    expect(copies()).toEqual([]);
  });

  it('are not given by a dashboard that redirects or answers a page, nor without a session', async () => {
    const { a, world, voucherId, memberId } = await openVoucherCafe([FIVE_OFF]);
    const give = () => giveMemberVoucher(a, voucherId, memberId, 'Aida');
    world.setDashboardFault('redirect');
    expect(await give()).toBe('HTTP 307');
    world.setDashboardFault('text');
    // A success status alone is not enough: a page in place of the expected answer counts as a
    // failure.
    expect(await give()).toBe('HTTP 200');
    await a.backend.signOut();
    expect(await give()).toBe('Not signed in');
    // Two requests for three attempts: without a session nothing is sent.
    expect(world.dashboardRequests()).toHaveLength(2);
  });

  it('are released when the unpaid bill that holds them is voided', async () => {
    const { a, world, company, voucherId, memberId } = await openVoucherCafe([FIVE_OFF]);
    onTestFinished(startVoucherUploads(a));
    const billId = order(a, 1, { itemId: 'rice', qty: 1 });
    world.seed(company, 'member_vouchers', [
      { voucher_id: voucherId, member_id: memberId, held_by_transaction_id: billId },
    ]);
    await syncMemberVouchersSupa(a);
    // Holds are released before the handler looks at whether the bill was paid, so voiding an open
    // bill frees the copy too.
    updateTransactionStatus(a, billId, 'Voided');
    // The release runs in the background after the status change, hence the polling.
    await expect.poll(() => a.db.query('MemberVoucher').all(), PATIENT).toMatchObject([{ heldByTransactionId: null }]);
  });
});
