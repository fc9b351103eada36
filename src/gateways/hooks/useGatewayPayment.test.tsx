// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "fetch": { "disableSameOriginPolicy": true } } }
import { act, renderHook } from '@testing-library/react';
import { order } from '@tests/support/cafe';
import { openGatewayCafe, runGateways, tenderGateway } from '@tests/support/gateways';
import { PATIENT } from '@tests/support/twoTerminals';
import type { ReactNode } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { type ExternalDisplayUpdate, onUpdateExternalDisplay } from '../operations/externalDisplay';
import { completeGatewayPayment } from '../operations/gatewayPayment';
import { screenExitOf } from '../rules/screenExit';
import { useGatewayPayment } from './useGatewayPayment';

/**
 * Brings a bill to the point where the guest sees the code: the order and its gateway payment are
 * entered first, because the hook charges the bill as soon as it mounts. It returns once the
 * attempt is waiting.
 */
async function showCode() {
  const { a, world } = await openGatewayCafe('IDR');
  runGateways(a);
  const shown: ExternalDisplayUpdate[] = [];
  // Must listen before the hook is rendered, or the update that carries the code could be missed.
  onUpdateExternalDisplay(a, (update) => shown.push(update));
  const billId = order(a, 1, { itemId: 'rice', qty: 2 });
  tenderGateway(a, 'Midtrans');
  onTestFinished(startPriceSummaryUpdater(a));
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TerminalProvider terminal={a}>{children}</TerminalProvider>
  );
  const { result, unmount } = renderHook(() => useGatewayPayment(billId), { wrapper });
  onTestFinished(unmount);
  await expect.poll(() => result.current.attempt?.phase, PATIENT).toBe('waiting');
  return { a, world, billId, shown, result, unmount };
}

type Scene = Awaited<ReturnType<typeof showCode>>;

// Each row gives a way for the wait to end, the step that causes it and the exit expected
// afterwards. The unmount row expects none: the hook stops following before it leaves the attempt,
// so the last rendered result still shows it waiting.
test.each<[string, (scene: Scene) => unknown, string | undefined]>([
  ['the payment', ({ world }) => world.endGatewayPayment('paid'), 'completed'],
  ["staff's word", ({ a, result }) => completeGatewayPayment(a, result.current.attempt!), 'completed'],
  ['a refusal', ({ world }) => world.endGatewayPayment('refused'), 'ended'],
  ['a cancel', ({ result }) => result.current.cancel(), 'back'],
  ['a void of the bill', ({ a, billId }) => updateTransactionStatus(a, billId, 'Voided'), 'back'],
  ['the screen being taken away', ({ unmount }) => unmount(), undefined],
])("the guest's code is gone from the display after %s", async (_, leave, exit) => {
  const scene = await showCode();
  await act(async () => leave(scene));
  // The whole sequence is compared, so the code must have been shown once and then been cleared
  // with null.
  await expect
    .poll(() => scene.shown.map(({ paymentQrCode }) => paymentQrCode), PATIENT)
    .toEqual([expect.stringContaining('/code'), null]);
  // The attempt is surely set here, as showCode waited for its phase.
  await expect.poll(() => screenExitOf(scene.result.current.attempt!)?.type, PATIENT).toBe(exit);
});
