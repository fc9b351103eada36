import type { GatewayAttempt } from './attempt';

type ScreenExit =
  | { type: 'completed'; paidBillId?: string }
  /** The code or page that was shown can no longer be paid. */
  | { type: 'ended' }
  | { type: 'back' };

/** How the gateway screen is left once its attempt has come so far; nothing while it has something to show. */
export function screenExitOf(attempt: GatewayAttempt): ScreenExit | undefined {
  const { phase, failure, paidBillId, isLeft, references } = attempt;
  if (phase === 'completed') return { type: 'completed', paidBillId };
  // Money that could not be booked is the payment panel's to deal with.
  if (isLeft || (phase === 'paid' && failure)) return { type: 'back' };
  if (phase !== 'failed') return undefined;
  if (references.address) return { type: 'ended' };
  // Without a reason it was staff who said so.
  return failure ? undefined : { type: 'back' };
}
