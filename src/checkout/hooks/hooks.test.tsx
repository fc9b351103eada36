// @vitest-environment happy-dom
import { BaseNavigationContainer, createNavigationContainerRef, type ParamListBase } from '@react-navigation/core';
import { act, render } from '@testing-library/react';
import { CARD, order, setUpCafe, tender } from '@tests/support/cafe';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { sampleMember } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it, onTestFinished, vi } from 'vitest';
import { type RouteDefinition, Stack } from '@/core/navigation';
import { type Notice, onNotice } from '@/core/notices';
import { SET_LOGGED_IN_MEMBER, SET_POINTS_REDEEM_RATE } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { NO_REFERENCES } from '@/gateways/rules/gateways';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { applyPointsRedemption } from '../operations/memberChoices';
import { changePaidAmount } from '../operations/payments';
import { useCheckoutVisit } from './useCheckoutVisit';
import { type Completion, useCompletion } from './useCompletion';

/**
 * Mounts the checkout hooks in a small navigator, with one rice ordered on an open bill and the
 * price summary following the store. The other two screens are blank, as the tests need them only
 * to take the focus away from the panel.
 */
async function openPanel() {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  onTestFinished(startPriceSummaryUpdater(terminal));
  // Refilled at each render, so that a test reads the latest state and handlers and not those of
  // the first render.
  const current: { completion?: Completion } = {};
  function Panel() {
    current.completion = useCompletion(useCheckoutVisit().visit);
    return null;
  }
  const Blank = () => null;
  const routes: RouteDefinition[] = [
    { name: 'CheckoutScreen', component: Panel },
    { name: 'SplitScreen', component: Blank },
    { name: 'PaymentGatewayScreen', component: Blank },
  ];
  const navigation = createNavigationContainerRef<ParamListBase>();
  const { unmount } = render(
    <TerminalProvider terminal={terminal}>
      <BaseNavigationContainer ref={navigation}>
        <Stack routes={routes} />
      </BaseNavigationContainer>
    </TerminalProvider>,
  );
  onTestFinished(unmount);
  // Void drops what the work returns, even a promise. act still flushes the renders and effects
  // that follow, but a longer operation has to be waited for separately.
  const step = (work: () => unknown) => act(async () => void work());
  return { terminal, billId, current, navigation, step };
}

it('keeps what was chosen under the gateway screen alone, and completes at each return from it', async () => {
  const { terminal, billId, current, navigation, step } = await openPanel();
  const { db, store } = terminal;
  const member = db.write((tx) => tx.create('Membership', sampleMember({ memberPoints: 100 })));
  store.dispatch(SET_POINTS_REDEEM_RATE(10));
  store.dispatch(SET_LOGGED_IN_MEMBER(member.id));
  const redeemPoints = () => step(() => applyPointsRedemption(terminal, 30));
  // Without a bill id the return starts an ordinary completion; with one, the panel shows that
  // stored bill.
  async function returnFromGateway(paidBillId?: string) {
    await step(() => navigation.navigate('PaymentGatewayScreen', { transactionId: billId }));
    await step(() => navigation.navigate('CheckoutScreen', { triggerCompletePaymentAction: true, paidBillId }));
  }

  await redeemPoints();
  // Leaving for any screen but the gateway's drops the member's choices, so the points are gone as
  // soon as the panel loses focus.
  await step(() => navigation.navigate('SplitScreen'));
  expect(store.getState().membership.pointsDiscountCents).toBe(0);
  await step(navigation.goBack);

  await redeemPoints();
  // The points outlive the gateway screen: 30 of them at the rate of 10 take 300 cents off. No
  // payment has been entered yet, so the completion ends back at idle.
  await returnFromGateway();
  expect([current.completion?.state.phase, store.getState().membership.pointsDiscountCents]).toEqual(['idle', 300]);

  // With a card payment entered, the same kind of return completes the bill, at the 700 that
  // remain with the 300 in points taken off.
  await step(() =>
    changePaidAmount(terminal, { type: 'tap', method: db.get('PaymentMethodV2', CARD.quarnSubFuncId)! }),
  );
  await returnFromGateway();
  // The completion goes on after the step has ended, so the stored status is what tells that it is
  // through.
  await act(() => vi.waitUntil(() => db.get('TransactionV2', billId)?.status === 'Paid', 10_000));
  const result = { phase: 'completed', bill: { id: billId, totalPayAmt: 700 } };
  expect(current.completion?.state).toMatchObject(result);

  // Back to idle first, or the completed state asserted below could be left over from the run
  // before.
  await step(() => current.completion?.reset());
  await returnFromGateway(billId);
  expect(current.completion?.state).toMatchObject(result);
});

// The charge is known here only from what is stored on the bill, with no attempt of this
// terminal's own. The payment must come and go with the status alone.
it('lets go of an online payment of another terminal that is used or given back there', async () => {
  const { terminal, billId, step } = await openPanel();
  const tell = (paymentGatewayTransStatus: string) =>
    step(() => terminal.db.write((tx) => tx.update('TransactionV2', billId, { paymentGatewayTransStatus })));
  const entered = () => terminal.store.getState().paymentPaidAmount.records.map((record) => record.paidAmountInputted);
  const paymentGatewayRawResponse = JSON.stringify({ charge: { methodId: 10, amount: 4500 } });
  // The response is stored before the status, so that the amount is there to be read once the
  // status turns to Success.
  terminal.db.write((tx) => tx.update('TransactionV2', billId, { paymentGatewayRawResponse }));
  await tell('Success');
  expect(entered()).toEqual([4500]);
  await tell('Refunded');
  expect(entered()).toEqual([]);
});

// The same paid attempt meets two obstacles, and each is told in its own way: a part taken
// elsewhere by a notice, a refused write by the panel's failed state. The row's notice or message
// decides which branch is set up and checked.
it.each([
  { obstacle: 'a part taken elsewhere', notice: 'Another terminal has taken payment for a part.' },
  { obstacle: 'the disk', message: 'The write was refused' },
])('names the money that a gateway has taken when $obstacle keeps it from its bill', async ({ notice, message }) => {
  const { terminal, billId, current, step } = await openPanel();
  const told: Notice[] = [];
  onTestFinished(onNotice((each) => told.push(each)));
  const sale = { methodId: CARD.quarnSubFuncId, checked: tender(terminal, CARD) };
  // An attempt that holds both a sale and a failure is what the panel takes as stuck, so it tries
  // the booking by itself once the record is stored.
  const attempt = { id: 'a', billId, gateway: 'fiuu', amount: 1000, phase: 'paid', failure: 'Not completed', sale };
  await step(() => {
    const gatewayAttempt = JSON.stringify([{ ...attempt, references: NO_REFERENCES }]);
    const paidSplitTransIds = notice ? ['of another terminal'] : [];
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { gatewayAttempt, paidSplitTransIds }));
    // Armed only after the attempt is stored, or that write would be the one refused and the
    // booking would go through.
    if (message) refuseNextWrite(terminal);
  });
  // Amounts are in cents, so 1000 reads as 10.00. Both messages must name it, so that staff know
  // the money is already taken.
  const paid = expect.stringContaining('10.00 was paid online already');
  if (notice) expect(told).toMatchObject([{ title: paid, description: expect.stringContaining(notice) }]);
  else expect(current.completion?.state).toMatchObject({ phase: 'failed', message: paid });
});
