/*
 * Holds the cards that make up an entry's page: its payments, movements, reward and details. Each
 * takes the entry as given and looks up for itself the related records it needs, such as part
 * refunds, the voucher, the bill or the member. The movements and reward cards vanish when they
 * have nothing to say; the other two are always drawn. Whether points are shown follows one
 * setting in the store.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { AmountRow } from '@/components/amounts';
import { Chip } from '@/components/choices';
import { Badge } from '@/components/indicators';
import { Card, Notice } from '@/components/surfaces';
import type { Tone } from '@/components/tones';
import { type MembershipTransaction, useQuery, useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { partRefundOf } from '@/members/operations/topUpRefund';
import { paymentTitle } from '@/payments/rules/paymentMethods';
import styles from '../../transactions/detail/detail.module.css';
import { statusText, statusTone, timeText, transactionStatusIcon } from '../../transactions/statusLooks';
import { MovementRows, movementsOf } from './MovementRows';

interface PanelProps {
  entry: MembershipTransaction;
}

/**
 * A status missing from this table still gets a badge, but without a tone.
 */
const REWARD_TONES: Record<string, Tone> = { successful: 'info', refund: 'error' };

const useShowsPoints = () => useAppSelector((state) => !state.membership.isDisablePoints);

export function EntryPayments({ entry }: PanelProps) {
  const { t } = useTranslation();
  // A voided entry lists no payments at all. Otherwise lines without a method name or with an
  // amount of 0 are left out.
  const payments = entry.status === 'Voided' ? [] : entry.payments.filter((line) => line.payMethodName && line.payAmt);
  // The entry itself is filtered out by id, so it can't appear as its own refund.
  const partRefunds = useQuery((db) => partRefundOf(db, entry)).filter(({ id }) => id !== entry.id);
  // Adds the name of the paying user, where the entry has one, to every payment line.
  const labelOf = (name: string) => (
    <>
      {paymentTitle(name, t)}
      {entry.paymentUserName && <span className={styles.muted}>{` - ${entry.paymentUserName}`}</span>}
    </>
  );
  return (
    <Card title={t('transaction.payment')} description={timeText(entry.startDatetime)}>
      <Notice tone={statusTone(entry.status)} icon={transactionStatusIcon(entry.status)}>
        {`${t('transaction.status.title')}: ${statusText(entry.status, t)}`}
      </Notice>
      {payments.map(({ payMethodName, payAmt }, place) => (
        <AmountRow
          key={place}
          emphasis="strong"
          label={labelOf(payMethodName)}
          amount={formatMoney(payAmt, entry.currency)}
        />
      ))}
      {partRefunds.map(({ id, grandTotal, currency }) => (
        <AmountRow key={id} tone="error" label={t('transaction.refund')} amount={formatMoney(grandTotal, currency)} />
      ))}
    </Card>
  );
}

export function EntryActivity({ entry }: PanelProps) {
  const { t } = useTranslation();
  const showsPoints = useShowsPoints();
  // Uses the same filter as the rows, so the card can't appear with a title and no content.
  if (movementsOf(entry, showsPoints).length === 0) return null;
  return (
    <Card title={t('transaction.membershipActivity')}>
      <MovementRows entry={entry} showsPoints={showsPoints} />
    </Card>
  );
}

export function EntryReward({ entry }: PanelProps) {
  const { t } = useTranslation();
  // A null `finalRewardAmount` leaves the amount blank, while 0 is a real result and is written
  // out.
  const { rewardType, rewardStatus, rewardIssuedAt, finalRewardAmount } = entry;
  // The voucher decides the unit. An amount of 12.6 is written as it is for a points campaign, but
  // rounded to 13 minor units and shown as money otherwise, which includes a voucher that isn't
  // found.
  const isPoints = useRecord('Voucher', entry.voucherId, ['campaignType'])?.campaignType === 'points';
  // Must stay below the hooks above, which have to run on every render.
  if (!rewardType) return null;
  // The checkout journals a reward as its voucher worked it out: in minor units, or in points.
  const worth = (amount: number) =>
    isPoints ? `${amount} ${t('payment.ptsUnit')}` : formatMoney(Math.round(amount), entry.currency);
  return (
    <Card
      title={t('membershipTransactions.reward')}
      description={
        rewardIssuedAt ? t('membershipTransactions.rewardIssued', { time: timeText(rewardIssuedAt) }) : undefined
      }
      action={rewardStatus && <Badge tone={REWARD_TONES[rewardStatus]}>{rewardStatus}</Badge>}
    >
      <AmountRow
        label={t(`membershipTransactions.reward${rewardType === 'cashback' ? 'Cashback' : 'Voucher'}`)}
        amount={finalRewardAmount === null ? '' : worth(finalRewardAmount)}
      />
    </Card>
  );
}

function MainTransaction({ billId }: { billId: string }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  // The bill may not be found. The chip then shows a dash and is disabled, since the bill's screen
  // needs its `_id` as well as the id known here.
  const bill = useRecord('TransactionV2', billId, ['_id', 'receiptNo']);
  return (
    <div className={styles.links}>
      <p>{t('transaction.mainTransaction')}</p>
      <Chip
        icon="ReceiptText"
        label={bill?.receiptNo ?? '—'}
        disabled={!bill}
        onPress={() => bill && navigation.navigate('SelectedTransactionScreen', { _id: bill._id, id: billId })}
      />
    </div>
  );
}

export function EntryDetails({ entry }: PanelProps) {
  const { t } = useTranslation();
  // These balances come from the member's record as it stands now, not from the time of the entry,
  // so they can differ between two visits to the same entry.
  const member = useRecord('Membership', entry.memberId, ['memberCredit', 'memberPoints']);
  const showsPoints = useShowsPoints();
  // The entry's currency is used for the member's credit balance too.
  const money = (amount: number) => formatMoney(amount, entry.currency);
  return (
    <Card title={t('transaction.details')}>
      {entry.transactionId && <MainTransaction billId={entry.transactionId} />}
      <AmountRow emphasis="strong" label={t('payment.grandTotal')} amount={money(entry.grandTotal)} />
      {member && <AmountRow label={t('transaction.totalCreditBalance')} amount={money(member.memberCredit)} />}
      {member && showsPoints && (
        <AmountRow
          label={t('transaction.totalPointsBalance')}
          amount={`${member.memberPoints} ${t('transaction.points')}`}
        />
      )}
      <p className={styles.syncState}>
        {`${t('membershipTransactions.transactionIsSynced')}: ${t(entry.isSynced ? 'actions.yes' : 'actions.no')}`}
      </p>
    </Card>
  );
}
