/*
 * Plays one sale and its refund again and again, cutting the terminal off before the first
 * database write, then before the second, and so on until a run has no such write. At the cut the
 * database folder is copied as it stands, and the network fails from then on. A new terminal
 * starts from the copy, pushes to the same back end, and both sides must then tell the same story
 * about status, voucher use and till entries.
 */
import fs from 'node:fs';
import path from 'node:path';
import { CARD, openTestTill, order, setUpCafe } from '@tests/support/cafe';
import { sampleMember } from '@tests/support/sampleRecords';
import { createTestTerminal, signIn, startTestStandins } from '@tests/support/terminal';
import { openCheckoutVouchers } from '@tests/support/vouchers';
import { expect, it, vi } from 'vitest';
import { SET_LOGGED_IN_MEMBER } from '@/core/store';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { syncVouchersSupa } from '@/sync/operations/vouchers/campaignPull';
import { startVoucherUploads } from '@/sync/operations/vouchers/startVoucherUploads';
import { completeOrder } from './completeOrder';
import { changePaidAmount } from './payments';

it('agrees with the back end after the next push, at whichever write a sale and its refund were cut off', async () => {
  const world = await startTestStandins();
  // A set keeps the order of first insertion, so the last expectation also proves that later cuts
  // lead from `Unpaid` to `Paid` to `Refunded`.
  const endings = new Set<string>();

  /** False when there were fewer writes. What is on disk before that write goes to the restarted terminal. */
  async function cutOffAt(fatalWrite: number): Promise<boolean> {
    // A company of its own per run keeps the rows of earlier cuts out of the comparison.
    const company = world.addCompany();
    // Also serves as the flag for the cut: undefined means that the terminal is still alive.
    let restartFolder: string | undefined;
    const terminal = await createTestTerminal({
      world,
      // The code of the cut-off terminal runs on after the cut. Refusing its requests keeps the
      // back end from learning things that the copy on disk does not know.
      fetch: (send) => (input, init) => (restartFolder ? Promise.reject(new TypeError('stopped')) : send(input, init)),
    });
    const { db, store, shell } = terminal;
    await signIn(terminal, company);
    setUpCafe(terminal);
    openTestTill(terminal);
    const memberId = crypto.randomUUID();
    world.seed(company, 'membership', [{ id: memberId, name: 'Ann' }]);
    db.write((tx) => tx.create('Membership', sampleMember({ id: memberId, memberPoints: 0, isSynced: true })));
    // With a single use to give, a use that is lost or booked twice would show.
    const [voucher] = world.seed(company, 'vouchers', [{ discountAmount: 500, isUnlimited: false, uses: 1 }]);
    await syncVouchersSupa(terminal);
    const billId = order(terminal, 1, { itemId: 'rice', qty: 3 });
    const vouchers = openCheckoutVouchers(terminal);
    const stops = [startPriceSummaryUpdater(terminal), startVoucherUploads(terminal), vouchers.close];
    store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
    vouchers.addVoucher(voucher!.id);
    changePaidAmount(terminal, { type: 'tap', method: db.get('PaymentMethodV2', CARD.quarnSubFuncId)! });
    // Puts the preparations on disk before counting starts, so that write 1 belongs to what
    // follows.
    await terminal.persistence.flush();

    const { write } = shell.databaseFiles;
    let writes = 0;
    vi.spyOn(shell.databaseFiles, 'write').mockImplementation((...call) => {
      // The copy is made before the write goes through, so that write is missing from it. With
      // `fatalWrite` 1 the sale has left no trace on disk.
      if (++writes === fatalWrite) {
        restartFolder = path.join(shell.folder, 'restarted');
        fs.cpSync(shell.paths.realm, path.join(restartFolder, 'realm'), { recursive: true });
      }
      write(...call);
    });
    await completeOrder(terminal, { billId, isInFront: () => true, checkVouchers: vouchers.checkBeforePayment });
    // The cut may fall within the push itself, whose next request then fails; that error is
    // expected and dropped.
    if (!restartFolder) await pushUnsyncedDataSupabase(terminal).catch(() => {});
    updateTransactionStatus(terminal, billId, 'Refunded');
    if (!restartFolder) await pushUnsyncedDataSupabase(terminal).catch(() => {});
    for (const stop of stops) stop();
    await terminal.close();
    // Asked after closing, so a cut at a write made during the close counts as well.
    if (!restartFolder) return false;

    const restarted = await createTestTerminal({ world, folder: restartFolder });
    await signIn(restarted, company);
    await pushUnsyncedDataSupabase(restarted);
    // Whichever status survived on disk sets the expectation; the back end has to agree with it.
    const status = restarted.db.get('TransactionV2', billId)!.status as 'Unpaid' | 'Paid' | 'Refunded';
    // One entry per voucher use, true when it was reversed: an unpaid bill has none, a paid one a
    // live use, a refunded one a reversed use.
    const uses = { Unpaid: [], Paid: [false], Refunded: [true] }[status];
    const isReversed = ({ rewardStatus }: { rewardStatus: string | null }) => rewardStatus === 'reversed';
    expect({
      remoteStatus: world.rows(company, 'transactions')[0]?.status,
      uses: restarted.db.query('VoucherRedemption').all().map(isReversed),
      remoteUses: world.rows(company, 'voucher_redemption').map(isReversed),
      tillEntries: restarted.db.query('TillEntryV2').count(),
    }).toEqual({
      remoteStatus: status,
      uses,
      remoteUses: uses,
      tillEntries: { Unpaid: 0, Paid: 1, Refunded: 2 }[status],
    });
    // Rice for 3000 less the voucher's 500 makes 2500, which earns 25 points.
    if (status !== 'Refunded')
      expect(restarted.db.get('Membership', memberId)?.memberPoints).toBe(status === 'Paid' ? 25 : 0);
    await restarted.close();
    endings.add(status);
    return true;
  }

  // The body is empty because the condition does the work: it runs one cut per number and ends at
  // the first number beyond the last write.
  for (let write = 1; await cutOffAt(write); write++);
  expect([...endings]).toEqual(['Unpaid', 'Paid', 'Refunded']);
}, 120_000);
