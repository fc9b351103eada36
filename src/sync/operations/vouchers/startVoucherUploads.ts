import type { TransactionV2 } from '@/core/database';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { onAnnouncement } from '@/sales/operations/announcements';
import { mayHaveComeSecond } from '@/sales/operations/billBookings';
import { openCompanyScope } from '../foundations/companyScope';
import { logFailure } from '../foundations/syncFailures';
import { releaseHoldsForTransaction } from './memberVouchers';
import { reverseVoucherRedemptions } from './procedures';
import { tryPushRedemptions } from './redemptionUpload';

/** For a bill whose redemptions, if it has any, this terminal has not pulled. */
async function reverseUnseen(terminal: Terminal, billId: string): Promise<void> {
  if (terminal.db.query('VoucherRedemption').where('transactionId == $0', billId).exists()) return;
  const by = terminal.store.getState().userAuth.userName || null;
  await reverseVoucherRedemptions(await openCompanyScope(terminal), billId, by);
}

/** Tells the back end at once of vouchers used and given back. What fails, or happens offline, is left to the next push. */
export function startVoucherUploads(terminal: Terminal): () => void {
  function giveBack({ before }: { before: TransactionV2 }): void {
    if (before.isTest || !terminal.backend.isAppOnline()) return;
    releaseHoldsForTransaction(terminal, before.id).catch((error) =>
      logFailure('Releasing voucher holds failed:', error),
    );
    if (before.status !== 'Paid') return;
    if (!mayHaveComeSecond(terminal, before))
      reverseUnseen(terminal, before.id).catch((error) => logFailure('Voucher reversal failed:', error));
    void tryPushRedemptions(terminal);
  }
  return stopAll(
    onAnnouncement(terminal, 'billSettled', ({ bill }) => void tryPushRedemptions(terminal, bill.id)),
    onAnnouncement(terminal, 'billRefunded', giveBack),
    onAnnouncement(terminal, 'billVoided', giveBack),
  );
}
