/*
 * Holds how far a payment panel has come, from idle through checking and writing to completed or
 * failed. Completing an order and checking a bill before the gateway share one guarded run, so the
 * two cannot overlap. A return from the gateway screen arrives as route parameters and either
 * shows a stored bill or starts that same completion. Charged payments report into the same state,
 * while refusals become notices and leave the panel idle.
 */
import { useNavigation, useRoute } from '@react-navigation/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TransactionV2 } from '@/core/database';
import { runAfterFrames } from '@/core/idle';
import type { GatewayReturn } from '@/core/navigation';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { i18n, type TextKey } from '@/resources/texts';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import {
  checkBeforeGateway,
  completeOrder,
  type OrderRefusal,
  type Unfinished,
  type Visit,
} from '../operations/completeOrder';
import { useChargedPayment } from './useChargedPayment';

export type CompletionState =
  | { phase: 'idle' | 'checking' | 'writing' }
  | { phase: 'failed'; message: string }
  /** The stored bill: the store's own figures have fallen to zero by now. */
  | { phase: 'completed'; bill: TransactionV2 };

const IDLE: CompletionState = { phase: 'idle' };

const REFUSAL_TEXTS: Record<OrderRefusal, TextKey> = {
  tillClosed: 'till.openTillFirst',
  notPaid: 'notifier.pleaseCompleteAmount',
  gatewayNotCharged: 'notifier.pleaseCompleteAmount',
  totalChanged: 'refusal.totalChanged',
  notEnoughCredit: 'refusal.notEnoughCredit',
  balanceChanged: 'member.balanceChanged',
  testBillAtGateway: 'testingMode.gatewayBlocked',
};

/**
 * A stopped run says nothing. A refusal has a fixed text for its reason, and any other outcome is
 * worded from its error.
 */
function announce(outcome: Unfinished): void {
  if (outcome.type === 'stopped') return;
  const title = outcome.type === 'refused' ? i18n.t(REFUSAL_TEXTS[outcome.reason]) : wordRefusal(outcome.error, i18n.t);
  showNotice({ title, alertType: 'error' });
}

/** The two ways in which a payment panel ends, and how far the current one is. A press during a run is ignored. */
export function useCompletion(visit: Visit) {
  const terminal = useTerminal();
  const navigation = useNavigation();
  const [state, setState] = useState<CompletionState>(IDLE);
  // A ref and not state, as it must hold off a second press at once, before the next render.
  const isRunning = useRef(false);

  async function run(work: () => Promise<CompletionState>): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setState({ phase: 'checking' });
    // The work has to turn its failures into a state, since the steps below run only once it
    // resolves.
    const next = await work();
    isRunning.current = false;
    setState(next);
  }

  // Handed to completeOrder, which can wait on it so that the writing state is painted before the
  // work goes on. Behind another screen the state stays as it is, but the promise resolves all the
  // same.
  function showWriting(): Promise<void> {
    if (visit.isInFront()) setState({ phase: 'writing' });
    return new Promise((resolve) => runAfterFrames(resolve));
  }

  const handleCompleteOrder = () =>
    run(async () => {
      const outcome = await completeOrder(terminal, visit, showWriting);
      if (outcome.type === 'completed') return { phase: 'completed', bill: outcome.bill };
      if (outcome.type === 'failed') return { phase: 'failed', message: wordRefusal(outcome.error, i18n.t) };
      announce(outcome);
      return IDLE;
    });

  const proceedToPay = () =>
    run(async () => {
      const outcome = await checkBeforeGateway(terminal, visit);
      if (outcome.type === 'checked') navigation.navigate('PaymentGatewayScreen', { transactionId: visit.billId });
      else announce(outcome);
      // Idle after navigating too, so that the panel is ready when staff come back from the
      // gateway.
      return IDLE;
    });

  const { triggerCompletePaymentAction, paidBillId }: GatewayReturn = useRoute().params ?? {};
  const takeGatewayReturn = useEffectEvent(() => {
    // Used up, so that the next gateway payment can raise it again.
    navigation.setParams({ triggerCompletePaymentAction: false, paidBillId: undefined });
    // A bill named by the gateway screen is shown as stored, with no second completion. Without a
    // name, or when no such bill is found, the usual run with its checks follows.
    const bill = terminal.db.get('TransactionV2', paidBillId);
    if (bill) setState({ phase: 'completed', bill });
    else void handleCompleteOrder();
  });
  // Only the trigger is a dependency. Lowering it runs the effect again to no effect, and the next
  // return can then raise it.
  useEffect(() => {
    if (triggerCompletePaymentAction) takeGatewayReturn();
  }, [triggerCompletePaymentAction]);

  useChargedPayment(visit.billId, setState);

  return { state, handleCompleteOrder, proceedToPay, reset: () => setState(IDLE) };
}

export type Completion = ReturnType<typeof useCompletion>;
