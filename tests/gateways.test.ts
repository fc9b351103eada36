import { demoId } from '@standins/index';
import { expect, test } from 'vitest';
import { cancelGatewayPayment } from '@/gateways/operations/gatewayPayment';
import { order, pay } from './support/cafe';
import { charge, reaches, runGateways } from './support/gateways';
import { runTerminal } from './support/runningTerminal';
import { sees } from './support/steps/anyScreen';
import { PATIENT, push } from './support/twoTerminals';

test('money that comes after a restart pays its bill, or goes back when cash was taken', async () => {
  const { page, world } = await runTerminal({
    async prepare(terminal) {
      const stop = runGateways(terminal);
      for (const [table, title] of ['Fiuu', 'Revenue Monster'].entries()) {
        order(terminal, table + 1, { itemId: demoId('item', 'Nasi Lemak'), qty: 1 });
        const attempt = charge(terminal, title);
        await reaches(attempt, 'waiting');
        // The attempt has to be waiting at the gateway first, so that the cancel meets a payment
        // that can still come in.
        await cancelGatewayPayment(terminal, attempt);
      }
      // This runs once, after the loop, so one of the two bills is settled here and the Fiuu bill
      // stays open for its late money.
      pay(terminal, terminal.db.query('PaymentMethodV2').where('quarnFuncId == 1').first());
      await push(terminal);
      stop();
    },
  });

  world.endGatewayPayment('paid');
  await sees(page, 'An online payment came too late and was refunded');
  world.endGatewayPayment('paid');
  await sees(page, 'An online payment came in and paid the bill');

  const [kept, returned] = world.gatewayPayments();
  // Nothing of the first payment goes back, while the second is refunded to its full amount.
  expect([kept?.refunded, returned?.refunded]).toEqual([0, returned?.amount]);
  await expect
    .poll(() => world.rows(world.demo, 'transactions', { paymentGateway_type: 'Fiuu' }), PATIENT)
    .toMatchObject([{ status: 'Paid', paymentGateway_transStatus: 'Success' }]);
});
