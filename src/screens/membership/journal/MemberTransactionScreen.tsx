/*
 * Shows one entry of the members' journal and lets staff refund it or print its receipt. The
 * route's id leads to the record, which is handed to the heading, the actions and the panels. A
 * refund takes two steps: asking, which for a top-up first reads the member again and fixes the
 * amount, and confirming, which books it. Top-ups are refunded by amount, other entries are
 * reversed as a whole.
 */
import { type RouteProp, useRoute } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useCounter } from '@/afterSale/hooks/usePastBill';
import { isOfAnotherOutlet } from '@/afterSale/rules/billActions';
import { Button } from '@/components/buttons';
import { useSmallConfirmationModal } from '@/components/dialogs';
import { swallowSecondTap } from '@/components/gestures';
import { Badge, Spinner } from '@/components/indicators';
import { ScrollArea } from '@/components/lists';
import { PrintRequestModal } from '@/components/printing';
import { EmptyState, Notice } from '@/components/surfaces';
import { type MembershipTransaction, useQuery, useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { RouteParams } from '@/core/navigation';
import { showNotice } from '@/core/notices';
import { useMemberOperations } from '@/members/hooks/useMembers';
import { partRefundOf } from '@/members/operations/topUpRefund';
import { isReversed } from '@/members/rules/balance';
import { isTopUp } from '@/members/rules/journal';
import { paymentTitle } from '@/payments/rules/paymentMethods';
import { attempt } from '@/sales/hooks/attempt';
import { Fact } from '../../transactions/detail/BillHeading';
import styles from '../../transactions/detail/detail.module.css';
import { statusText, statusTone } from '../../transactions/statusLooks';
import { EntryActivity, EntryDetails, EntryPayments, EntryReward } from './entryPanels';

/**
 * An entry tied to a bill is a purchase whatever its total. Without a bill the sign decides: -20
 * is a refund, while 20 or 0 is a top-up.
 */
function titleOf({ transactionId, grandTotal }: MembershipTransaction) {
  if (transactionId) return 'transaction.purchase';
  return grandTotal < 0 ? 'transaction.refund' : 'transaction.creditTopUp';
}

function EntryHeading({ entry }: { entry: MembershipTransaction }) {
  const { t } = useTranslation();
  const member = useRecord('Membership', entry.memberId, ['name', 'email']);
  return (
    <header className={styles.heading}>
      <div className={styles.titles}>
        <div>
          <h1>{`${t('transaction.order')} ${entry.receiptNo}`}</h1>
          <p>{t(titleOf(entry))}</p>
        </div>
        <Badge tone={statusTone(entry.status)} className={styles.status}>
          {statusText(entry.status, t)}
        </Badge>
      </div>
      {member?.name && <Fact icon="User">{member.name}</Fact>}
      {member?.email && <Fact icon="Mail">{member.email}</Fact>}
    </header>
  );
}

function EntryActions({ entry }: { entry: MembershipTransaction }) {
  const { t } = useTranslation();
  const { reverseMembershipTransaction, readMemberAgain, refundableOf, refundTopUp } = useMemberOperations();
  const counter = useCounter();
  const isSoldCredit = isTopUp(entry);
  // One part refund is enough to rule out another refund of this entry. Only the number of rows
  // matters, so no columns are asked for.
  const hasPartRefund = useQuery((db) => partRefundOf(db, entry).select([])).length > 0;
  // Leaves out the outlet on purpose: the notice about another outlet then appears only where the
  // outlet is the one thing in the way.
  const isRefundable = counter.operator?.ableRefunds && entry.memberId && !isReversed(entry) && !hasPartRefund;
  const isElsewhere = isOfAnotherOutlet(entry, counter);
  const canRefund = isRefundable && !isElsewhere;
  const [hasPrintRequest, setHasPrintRequest] = useState(false);
  const [isReading, setReading] = useState(false);
  // As it was asked, and so as it is booked.
  const [toHandOver, setToHandOver] = useState(0);
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();

  // Opens the confirmation. Entries other than top-ups go straight to it, as their reversal needs
  // no amount.
  async function ask() {
    if (isSoldCredit && entry.memberId) {
      setReading(true);
      // Has to finish before the refundable amount is worked out, so that spending read in just
      // now can lower it. The button shows as busy meanwhile.
      await readMemberAgain(entry.memberId);
      setReading(false);
      const amount = refundableOf(entry.id);
      // Stops before the confirmation opens when the credit leaves nothing to give back.
      if (amount === 0) return showNotice({ title: t('member.nothingToRefund'), alertType: 'warn' });
      // Kept in state so that the confirmation and the booking use the same figure, even if the
      // balance changes while the dialog is open.
      setToHandOver(amount);
    }
    showSmallConfirmationModal();
  }

  // Names the method of the first payment line and the amount to give back. For a top-up of 50
  // with 30 left to hand over, it adds that the rest was spent; with the full 50 it doesn't.
  function wordHandOver(): string {
    const method = paymentTitle(entry.payments[0]?.payMethodName ?? '', t);
    const giveBack = t('transaction.giveBack', { amounts: `${method} ${formatMoney(toHandOver, entry.currency)}` });
    return toHandOver < entry.grandTotal ? `${giveBack}. ${t('member.restWasSpent')}` : giveBack;
  }

  // Runs inside `attempt`. If booking throws, the success notice below is not reached.
  function refund() {
    swallowSecondTap();
    hideSmallConfirmationModal();
    // Checked again because the entry or the operator may have changed between asking and
    // confirming.
    if (!canRefund) return;
    // Passes the amount that was shown, not a newly worked out one.
    if (isSoldCredit) refundTopUp(entry.id, toHandOver);
    else reverseMembershipTransaction(entry.id);
    showNotice({ title: t('member.refunded'), alertType: 'success' });
  }

  return (
    <div className={styles.actions}>
      <Button variant="dangerTinted" icon="Undo2" disabled={!canRefund} busy={isReading} onClick={() => void ask()}>
        {t('transaction.refund')}
      </Button>
      <Button variant="tinted" icon="Printer" onClick={() => setHasPrintRequest(true)}>
        {t('transaction.receipt')}
      </Button>
      {isRefundable && isElsewhere && <Notice className={styles.whyNot}>{t('transaction.otherOutlet')}</Notice>}
      <SmallConfirmationModal
        title={t('transaction.confirmRefund')}
        description={isSoldCredit ? wordHandOver() : undefined}
        isDestructive
        onConfirm={() => attempt(refund)}
        onClose={hideSmallConfirmationModal}
      />
      <PrintRequestModal
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
        transId={entry.id}
        type="Membership Transaction"
        printType="Reprint"
        hasReprintButton
      />
    </div>
  );
}

/** One entry of the members' journal. Refunding it does not touch its bill. */
export function MemberTransactionScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<Pick<RouteParams, 'MemberTransactionScreen'>>>();
  const entry = useRecord('MembershipTransaction', params.id);
  // The spinner stands in while there is no record. Below, the key remounts the page when another
  // entry is shown, so an open confirmation or an amount to hand over can't carry over to it.
  if (!entry) return <EmptyState icon={<Spinner />} title={t('transaction.loadingTransactions')} />;
  return (
    <ScrollArea key={entry.id}>
      <article aria-label={`${t('transaction.order')} ${entry.receiptNo}`} className={styles.page}>
        <EntryHeading entry={entry} />
        <EntryActions entry={entry} />
        <EntryPayments entry={entry} />
        <div className={styles.sideBySide}>
          <EntryActivity entry={entry} />
          <EntryReward entry={entry} />
        </div>
        <EntryDetails entry={entry} />
      </article>
    </ScrollArea>
  );
}
