import { createListeners } from '@/core/listeners';
import { formatMoney } from '@/core/money';
import { perTerminal, type Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import type { GatewayAttempt } from '../rules/attempt';
import { GATEWAYS } from '../rules/gateways';

/** The event "UpdateExternalDisplay". Each one says all that is shown: what it leaves out is gone. */
export interface ExternalDisplayUpdate {
  paymentUrl?: string | null;
  paymentQrCode?: string | null;
  paymentQrCodeTitle?: string | null;
}

type Listener = (update: ExternalDisplayUpdate) => void;

const CLEARED = { paymentUrl: null, paymentQrCode: null, paymentQrCodeTitle: null };
const listenersOf = perTerminal(() => createListeners<Parameters<Listener>>());

/** Returns the function that stops listening. */
export function onUpdateExternalDisplay(terminal: Pick<Terminal, 'db'>, listener: Listener): () => void {
  return listenersOf(terminal).add(listener);
}

const isShown = (attempt?: GatewayAttempt) => attempt?.phase === 'waiting' && !attempt.isLeft;

function updateFor({ gateway, amount, currency, references: { address } }: GatewayAttempt): ExternalDisplayUpdate {
  const { kind, displayField } = GATEWAYS[gateway];
  const title = kind === 'code' && {
    paymentQrCodeTitle: i18n.t('gateway.scanToPay', { amount: formatMoney(amount, currency) }),
  };
  return displayField ? { [displayField]: address, ...title } : CLEARED;
}

/** The guest sees a code or page for as long as staff do. */
export function mirrorOnExternalDisplay(terminal: Terminal, attempt: GatewayAttempt, before?: GatewayAttempt): void {
  if (isShown(attempt) === isShown(before)) return;
  const update = isShown(attempt) ? updateFor(attempt) : CLEARED;
  listenersOf(terminal).tell(update);
}
