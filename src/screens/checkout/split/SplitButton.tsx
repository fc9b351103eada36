/*
 * Opens the split screen for the open bill, for operators who may split bills.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { useSplitActions } from '@/afterSale/hooks/useSplit';
import { Button } from '@/components/buttons';
import { useDatabase } from '@/core/database';
import { chargeFor } from '@/gateways/operations/gatewayPayment';
import { useOpenBill } from '@/ordering/hooks/useOpenBill';
import { attempt } from '@/sales/hooks/attempt';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';

export function SplitButton() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const db = useDatabase();
  const bill = useOpenBill();
  const { prepareSplit } = useSplitActions();
  // The operator hook is the first operand, so it runs on each render whatever the outcome.
  if (!useActiveOperator().effectiveOperator?.ableSplitBill || !bill) return null;

  // The split is prepared before the screen opens; if that throws, the navigation is not reached.
  function split() {
    prepareSplit();
    navigation.navigate('SplitScreen');
  }

  // Only a charge with isSplit false disables the button. No charge, or one for a part, leaves it
  // usable.
  return (
    <Button
      variant="tinted"
      icon="ArrowLeftRight"
      // A gateway has charged for the bill as a whole.
      disabled={chargeFor(db, bill.id)?.isSplit === false}
      onClick={() => attempt(split)}
    >
      {t('checkout.split')}
    </Button>
  );
}
