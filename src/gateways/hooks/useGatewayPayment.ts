/*
 * Starts the charge once the caller is mounted and mirrors the attempt into React state, or gives
 * the words for why none began. A cancel works on the same live attempt, so its outcome arrives
 * through the subscription and not from the call. A change of terminal or bill leaves the old
 * attempt before a new one starts.
 */
import { useEffect, useState } from 'react';
import type { Live } from '@/core/database';
import { type Terminal, useTerminal } from '@/core/terminal';
import { i18n, type TextKey } from '@/resources/texts';
import { checkCompletion } from '@/sales/operations/checkout';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import {
  cancelGatewayPayment,
  dropEnteredPayments,
  type GatewayRefusal,
  leaveGatewayPayment,
  startGatewayPayment,
} from '../operations/gatewayPayment';
import type { GatewayAttempt } from '../rules/attempt';

const REFUSAL_TEXTS: Record<GatewayRefusal, TextKey> = {
  testBill: 'testingMode.gatewayBlocked',
  unknownGateway: 'gateway.unknownGateway',
  alreadyCharged: 'notifier.alreadyCharged',
};

type Start = { live?: Live<GatewayAttempt>; refusal?: string };

/**
 * Returned refusals and thrown errors both end as one text, so the effect has a single failure
 * case.
 */
function start(terminal: Terminal, billId: string): Start {
  try {
    const started = startGatewayPayment(terminal, checkCompletion(terminal, billId));
    return 'attempt' in started ? { live: started.attempt } : { refusal: i18n.t(REFUSAL_TEXTS[started.refusal]) };
  } catch (error) {
    return { refusal: wordRefusal(error, i18n.t) };
  }
}

/** Charges the bill's entered gateway payment and follows it. However the caller goes away, the attempt is left. */
export function useGatewayPayment(billId: string) {
  const terminal = useTerminal();
  const [{ live, refusal }, setStart] = useState<Start>({});
  const [attempt, setAttempt] = useState<GatewayAttempt>();
  const [isCancelling, setCancelling] = useState(false);

  useEffect(() => {
    const started = start(terminal, billId);
    setStart(started);
    const followed = started.live;
    if (!followed) return dropEnteredPayments(terminal, billId);
    // Shows the state reached so far; the subscription brings the steps after it.
    setAttempt(followed.current());
    const stopFollowing = followed.subscribe((next) => setAttempt(next));
    return () => {
      // Unsubscribes first, so the step that leaving causes no longer sets state here. The attempt
      // is read now because it may have moved on since the mount.
      stopFollowing();
      leaveGatewayPayment(terminal, followed.current());
    };
  }, [terminal, billId]);

  /** What comes of it shows in the attempt: left, or paid after all. */
  async function cancel() {
    if (!live || isCancelling) return;
    setCancelling(true);
    // The flag is lowered on failure too, so staff can try again; the error still reaches the
    // caller.
    await cancelGatewayPayment(terminal, live).finally(() => setCancelling(false));
  }

  return { attempt, refusal, isCancelling, cancel };
}
