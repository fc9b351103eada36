// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "fetch": { "disableSameOriginPolicy": true } } }
import { render, screen } from '@testing-library/react';
import { order } from '@tests/support/cafe';
import { charge, openGatewayCafe, runGateways } from '@tests/support/gateways';
import { PATIENT } from '@tests/support/twoTerminals';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { CustomerDisplayScreen } from './CustomerDisplayScreen';

// Runs two orders on one terminal. The code has to be on screen before the first is paid, or its
// absence at the end would prove nothing.
test('the next guest does not see the code that the last one has paid', async () => {
  const { a, world } = await openGatewayCafe('IDR');
  runGateways(a);
  const { container, unmount } = render(
    <TerminalProvider terminal={a}>
      <CustomerDisplayScreen />
    </TerminalProvider>,
  );
  onTestFinished(unmount);
  // A function, so that each poll looks at the page as it is then.
  const code = () => screen.queryByAltText<HTMLImageElement>('QR code payment');

  order(a, 1, { itemId: 'rice', qty: 1 });
  const attempt = charge(a, 'Midtrans');
  await expect.poll(() => code()?.src, PATIENT).toMatch(/^data:image\//);
  world.endGatewayPayment('paid');
  await expect.poll(() => attempt.current().phase, PATIENT).toBe('completed');

  order(a, 2, { itemId: 'tea', qty: 1 });
  await expect.poll(() => container.textContent, PATIENT).toContain('Table 2');
  // "Table 2" shows that the second sale has been drawn. The clock's `time` element shows that the
  // idle content is back where the code was.
  expect([code(), container.querySelector('time')]).toEqual([null, expect.anything()]);
});
