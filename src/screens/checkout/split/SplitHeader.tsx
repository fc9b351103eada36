import { useTranslation } from 'react-i18next';
import { useSplitActions, useSplitState } from '@/afterSale/hooks/useSplit';
import { mayVoidParts } from '@/afterSale/rules/billActions';
import { Button } from '@/components/buttons';
import { ScreenHeader } from '@/components/header';
import { useAppSelector } from '@/core/store';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { useLeaveForNextOrder } from '../useLeaveForNextOrder';
import styles from './split.module.css';

export function SplitHeader() {
  const { t } = useTranslation();
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  const { isOpen, paidParts } = useSplitState(billId);
  const { cancelSplit } = useSplitActions();
  const leaveForNextOrder = useLeaveForNextOrder();
  const { effectiveOperator } = useActiveOperator();
  const hasPaidParts = isOpen && paidParts > 0;

  // A locked till opens only from the tabs, so staying would be a dead end. The split goes on from the table later.
  function cancel() {
    const goesBack = isOpen && cancelSplit(billId);
    if (!goesBack) leaveForNextOrder();
    return goesBack;
  }

  function hold() {
    leaveForNextOrder();
    return false;
  }

  if (hasPaidParts && !mayVoidParts(effectiveOperator))
    return <ScreenHeader screenTitle={t('itemDetails.hold')} onAccept={hold} />;

  return (
    <div className={styles.header}>
      <ScreenHeader
        screenTitle={t('actions.cancel')}
        hasConfirmation={isOpen}
        confirmationHeader={t('checkout.cancelConfirmation')}
        confirmationDesc={t('checkout.cancelSplitConfirmationDesc')}
        onAccept={cancel}
      />
      {/* Its checkout leads here, so there must be a way out that voids no payment. */}
      {hasPaidParts && (
        <Button variant="tinted" icon="Undo2" className={styles.hold} onClick={leaveForNextOrder}>
          {t('itemDetails.hold')}
        </Button>
      )}
    </div>
  );
}
