/*
 * Follows one bill's gateway payment from the route's transaction id to its end. The payment hook
 * supplies the attempt, a possible refusal and the cancel action; from these the screen shows the
 * running attempt, shows a failure, or leaves. Leaving is driven by the exit derived from the
 * attempt, and carries the paid bill's id back when the payment was completed.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/core';
import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ScreenHeader } from '@/components/header';
import type { GatewayReturn, RouteParams } from '@/core/navigation';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useGatewayPayment } from '@/gateways/hooks/useGatewayPayment';
import { GATEWAYS } from '@/gateways/rules/gateways';
import { screenExitOf } from '@/gateways/rules/screenExit';
import { AttemptView } from './AttemptView';
import styles from './gateway.module.css';
import { FailureView } from './views';

type GatewayRoute = RouteProp<Pick<RouteParams, 'PaymentGatewayScreen'>>;

/** Shows a bill's payment at a gateway, and returns to the checkout or split screen that opened it. */
export function PaymentGatewayScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { transactionId } = useRoute<GatewayRoute>().params;
  // Kept, since a failure clears the choice.
  const [title] = useState(useAppSelector((state) => state.paymentPaidAmount.paymentGateway));
  const { attempt, refusal, isCancelling, cancel } = useGatewayPayment(transactionId);
  // Derived anew on each render and undefined until there is an attempt.
  const exit = attempt && screenExitOf(attempt);
  // A refusal comes first, as it can exist without an attempt. A failed attempt that also has an
  // exit is not shown here: the effect below leaves the screen instead.
  const failure = refusal ?? (attempt?.phase === 'failed' && !exit ? attempt.failure : undefined);

  function goBack(params?: GatewayReturn) {
    // Navigating from a screen that is no longer in front would pull staff away from where they
    // have gone since.
    if (!navigation.isFocused()) return;
    // The last route is this screen, so the one at -2 opened it. Anything but the split screen
    // counts as the checkout.
    const isPart = navigation.getState()?.routes.at(-2)?.name === 'SplitScreen';
    navigation.navigate(isPart ? 'SplitScreen' : 'CheckoutScreen', params);
  }

  // An effect event, so it reads the exit, attempt and title of the latest render without making
  // the effect below depend on them.
  const takeExit = useEffectEvent(() => {
    if (attempt && exit?.type === 'ended') {
      const description = t(GATEWAYS[attempt.gateway].kind === 'code' ? 'gateway.codeEnded' : 'gateway.pageEnded');
      showNotice({ title: `${t('gateway.failed')} ${title}`, description, alertType: 'error' });
    }
    goBack(
      exit?.type === 'completed' ? { triggerCompletePaymentAction: true, paidBillId: exit.paidBillId } : undefined,
    );
  });
  // Reduced to a boolean so that the effect runs when an exit first appears, and not again for
  // each new exit object. Depending on `exit` itself could repeat the notice and the navigation.
  const isOver = exit !== undefined;
  useEffect(() => {
    if (isOver) takeExit();
  }, [isOver]);

  /** The guest may have paid at this moment, so the header must not go back by itself. */
  function askBeforeLeaving() {
    void cancel();
    return false;
  }

  const hasFailed = failure !== undefined;
  return (
    <div className={styles.screen}>
      <ScreenHeader
        screenTitle={t('actions.cancel')}
        hasConfirmation={!hasFailed}
        confirmationHeader={t('checkout.cancelConfirmation')}
        confirmationDesc={t('checkout.cancelPaymentConfirmationDesc')}
        onAccept={hasFailed ? undefined : askBeforeLeaving}
      />
      {hasFailed ? (
        <FailureView title={title} reason={failure} onBack={() => goBack()} />
      ) : (
        attempt && <AttemptView attempt={attempt} isCancelling={isCancelling} />
      )}
    </div>
  );
}
