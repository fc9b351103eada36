/*
 * Runs gateway payments from charge to refund on terminals that share a simulated world of back
 * end and gateways. A typical test orders dishes, offers a payment, ends it on the gateway's side
 * as paid or expired, and then compares three things: the bill, the attempt and the gateway's
 * ledger of money taken and given back. Cuts in the network, refused writes, restarts and a second
 * till come in between. Much of the work goes on in the background, so tests poll for a result
 * before they rely on it; the order of pushes and pulls decides what each till knows.
 */
import { CARD, CASH, checkOpenBill, enterPayment, openTestTill, order, pay, payPart, table } from '@tests/support/cafe';
import { charge, openGatewayCafe, reaches, runGateways, tenderGateway } from '@tests/support/gateways';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { createTestTerminal } from '@tests/support/terminal';
import { PATIENT, push } from '@tests/support/twoTerminals';
import { describe, expect, onTestFinished, test } from 'vitest';
import { refundOnline, refundPlanOf } from '@/afterSale/operations/paidBills';
import { completeCharged } from '@/checkout/operations/completeOrder';
import { clearPayments, keepChargedPayment } from '@/checkout/operations/payments';
import { transItemsOf } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { ADD_SPLIT_TRANSITEM, RESET_PAID_AMOUNT, SET_BILL_DISC, SET_IS_SPLIT, SET_OUTLET } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { onAnnouncing } from '@/sales/operations/announcements';
import { updateTransactionPayment, updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { completeTransaction } from '@/sales/operations/completion';
import { openTrans } from '@/sales/operations/openBill';
import { deleteTransItem } from '@/sales/operations/orderLines';
import { syncTransactionsSupa_byId } from '@/sync/operations/bills/billPull';
import { uploadTransactions } from '@/sync/operations/bills/billUpload';
import { isUntraceable } from '../rules/attempt';
import { gatewayPaymentOf, missingPaymentOf, openRefundsOf, walletOf } from '../rules/billFields';
import { doubtfulPaymentsOn } from './doubtfulPayments';
import { type ExternalDisplayUpdate, onUpdateExternalDisplay } from './externalDisplay';
import {
  cancelGatewayPayment,
  chargedAttemptOf,
  chargeFor,
  completeGatewayPayment,
  handleCheckoutRedirect,
  startGatewayPayment,
} from './gatewayPayment';
import { startGateways } from './startGateways';

type Cafe = Awaited<ReturnType<typeof openGatewayCafe>>;

/**
 * An hour, far beyond the length of a test. It is for tests in which a payment must be noticed
 * through a redirect, a row or a cancel and not through regular asking.
 */
const NEVER_MS = 3_600_000;
/**
 * 0.87 of the fish comes to 43.50, which is 4350 in the smallest unit. With 20.00 already taken in
 * cash, 2350 is left for the gateway.
 */
const FOR_43_50 = { itemId: 'fish', qty: 0.87 };
/**
 * Method title, currency, the type expected on the bill's row, and how the request body writes the
 * amount. The same 23.50 goes out as 2350, as the text "23.50" or as the number 23.5, so a mix-up
 * of units shows at once.
 */
const GATEWAYS = [
  ['Revenue Monster', 'MYR', 'Revenue Monster', '"amount":2350'],
  ['Fiuu', 'MYR', 'Fiuu', '"amount":"23.50"'],
  ['YeahPay Card', 'MYR', 'YeahPay Card', '"amount":23.5,'],
  ['YeahPay PayNow', 'SGD', 'YeahPay PayNow', '"amount":23.5,'],
  ['Midtrans', 'IDR', 'MidTrans', /amount":"?2350/],
] as const;

const billOf = ({ db }: Terminal, billId: string) => db.get('TransactionV2', billId)!;
/**
 * One entry for each payment the gateways know: state, amount taken, amount given back. ['paid',
 * 4350, 4350] is a guest charged once and wholly repaid; a second charge would add an entry.
 */
const ledgerOf = ({ world }: Cafe) =>
  world.gatewayPayments().map(({ state, amount, refunded }) => [state, amount, refunded]);
/**
 * Repeats the read until the assertion holds or patience runs out, since uploads and gateway
 * answers arrive in the background.
 */
const until = <Value>(read: () => Value) => expect.poll(read, PATIENT);
/**
 * The attempt stays on the bill while something is still to be settled with the gateway, so null
 * means that its work there is done.
 */
const hasNoAttempt = (terminal: Terminal, billId: string) =>
  until(() => billOf(terminal, billId).gatewayAttempt).toBeNull();

/** Charges, and waits until the guest can pay. */
async function offer({ a, world }: Cafe, title: string, cash = 0) {
  // Earlier payments stay in the list, so the new one is recognised by the count growing by one.
  const count = world.gatewayPayments().length;
  const attempt = charge(a, title, cash);
  await until(world.gatewayPayments).toHaveLength(count + 1);
  // YeahPay's request is answered only when the guest has finished, so there is no address to show
  // and no 'waiting' phase to wait for; the payment's arrival at the gateway is enough.
  if (!title.includes('YeahPay')) await reaches(attempt, 'waiting');
  return attempt;
}

/**
 * Workers stop first, so that the old terminal does nothing beside the new one. The flush puts its
 * last writes on disk, and the new terminal opens the same folder in the same world, as an app
 * does after a restart.
 */
async function restart({ a, world }: Cafe, stopWorkers: () => void) {
  stopWorkers();
  await a.persistence.flush();
  await a.close();
  const again = await createTestTerminal({ world, folder: a.shell.folder });
  runGateways(again);
  return again;
}

function correctTo(terminal: Terminal, billId: string, title: string) {
  // Takes the first method whose title contains the text, so 'YeahPay' may find either of its two
  // methods.
  const method = terminal.db.query('PaymentMethodV2').where('titleName CONTAINS $0', title).first();
  updateTransactionPayment(terminal, billId, method);
}

/** Neither the completion nor the note of its failure reaches the disk, as at a stop just before them. */
function refuseNextCompletion(terminal: Cafe['a']) {
  // Listens inside the write that settles the bill, so throwing undoes that write. It stops
  // listening first, which lets a later try succeed, and arms one more refusal for the note of
  // failure that follows.
  const stop = onAnnouncing(terminal, (_tx, { type }) => {
    if (type !== 'billSettled') return;
    stop();
    refuseNextWrite(terminal);
    throw new Error('The write was refused');
  });
}

test.each(GATEWAYS)(
  '%s takes what cash leaves, completes the bill and gives it back',
  async (title, currency, type, sent) => {
    const cafe = await openGatewayCafe(currency);
    const { a, world, company, notices } = cafe;
    // Letters beyond Latin and the signs that XML reserves must come through a charge and a refund
    // unharmed.
    a.store.dispatch(SET_OUTLET({ selectedOutlet_id: company.outletId, selectedOutlet_name: '灯笼 <A & B>' }));
    runGateways(a);
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, title, 2000);
    // A second tap for the same method and amount joins the attempt under way. A new one would
    // show the guest two codes for one bill.
    expect(charge(a, title, 2000).current().id).toBe(attempt.current().id);
    // A short outage while the guest is paying must not end the attempt.
    await a.setNetwork('down');
    await a.setNetwork('up');
    world.endGatewayPayment('paid');
    await reaches(attempt, 'completed');
    expect(billOf(a, billId)).toMatchObject({
      status: 'Paid',
      gatewayAttempt: null,
      payments: [{ payAmt: 2000 }, { payAmt: 2350 }],
    });
    await until(cafe.remoteBills).toMatchObject([
      { status: 'Paid', paymentGateway_type: type, paymentGateway_transStatus: 'Success' },
    ]);
    expect(world.rows(company, 'payments_index')).toHaveLength(title.includes('YeahPay') ? 0 : 1);

    // The plan splits the refund by where the money went: 20.00 from staff's hands and 23.50
    // through the gateway.
    expect(refundPlanOf(a, billOf(a, billId))).toMatchObject({
      byHand: [{ method: 'Cash', amount: 2000 }],
      online: { amount: 2350 },
    });
    updateTransactionStatus(a, billId, 'Refunded', 'Cold');
    // The bill is no longer 'Paid' when it is voided, so this second reversal must not ask the
    // gateway again; the ledger below would otherwise show more than 2350 given back.
    updateTransactionStatus(a, billId, 'Voided');
    await hasNoAttempt(a, billId);
    expect(ledgerOf(cafe)).toEqual([['paid', 2350, 2350]]);
    // Exactly two requests carry the amount in the gateway's own notation: the charge and the
    // refund.
    expect(world.gatewayRequests().filter(({ body }) => JSON.stringify(body ?? '').match(sent))).toHaveLength(2);
    expect(notices).toEqual([]);
  },
);

test('a payment begun offline starts when the network returns, and the guest sees its code meanwhile', async () => {
  const cafe = await openGatewayCafe();
  const { a, world } = cafe;
  runGateways(a);
  const shown: ExternalDisplayUpdate[] = [];
  onUpdateExternalDisplay(a, (update) => shown.push(update));
  order(a, 1, FOR_43_50);
  // A discount of 3.50 leaves 40.00, and the 20.00 in cash leaves 20.00 for the gateway, the
  // amount expected in the title on the guest's display.
  a.store.dispatch(SET_BILL_DISC({ billDiscFeat: 1, billDiscParam: 350 }));
  await a.setNetwork('down');
  const attempt = charge(a, 'Fiuu', 2000);
  expect(attempt.current().phase).toBe('offline');
  await a.setNetwork('up');
  await reaches(attempt, 'waiting');
  const { address, transId } = attempt.current().references;
  expect(transId).toMatch(/^\d{14}[\da-f]{10}$/);
  expect(await (await fetch(address)).text()).toContain('<svg');
  world.endGatewayPayment('expired');
  await reaches(attempt, 'failed');
  // Two updates in all, since the display is told only when a code starts or stops being shown.
  // The failure clears what the first one set.
  expect(shown).toMatchObject([
    { paymentUrl: address, paymentQrCodeTitle: expect.stringContaining('20.00') },
    { paymentUrl: null },
  ]);
  // A failed attempt leaves no payment behind, and the discount stays, so staff can go straight on
  // to another method.
  expect(a.store.getState().paymentPaidAmount).toMatchObject({ records: [], billDiscParam: 350 });
});

describe('the hosted page', () => {
  test('is offered only once the row in the back end bears its order id', async () => {
    const cafe = await openGatewayCafe();
    const { a, world } = cafe;
    runGateways(a);
    order(a, 1, FOR_43_50);
    await push(a);
    const onRowWhenShown: unknown[] = [];
    // Notes what the row holds at the very moment the page is shown. An empty value here would
    // mean that the guest could pay before the back end is able to match the payment to its bill.
    onUpdateExternalDisplay(a, () => onRowWhenShown.push(cafe.remoteBills()[0]?.paymentGateway_orderId));
    const attempt = await offer(cafe, 'Revenue Monster');
    expect(onRowWhenShown).toEqual([attempt.current().references.orderId]);

    await cancelGatewayPayment(a, attempt);
    // With the upload of the row refused, the attempt fails with a reason and without an address,
    // so no page is offered that the back end could not recognise.
    world.addFault({ path: '/rest/v1/transactions', method: 'PATCH', kind: 'status', status: 403 });
    const unsent = charge(a, 'Revenue Monster', 2000);
    await reaches(unsent, 'failed');
    expect(unsent.current()).toMatchObject({ failure: expect.stringMatching(/./), references: { address: '' } });
  });

  test('completes by its redirect, and the refund finds the transaction id in the back end', async () => {
    const cafe = await openGatewayCafe();
    const { a, world } = cafe;
    runGateways(a, NEVER_MS);
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'Revenue Monster');
    const { address } = attempt.current().references;
    // The page's own address does not count as the redirect, even with a success status added to
    // it. Only the landing page that the gateway leads to after payment, fetched below, completes
    // the attempt.
    handleCheckoutRedirect(a, attempt.current(), `${address}&status=SUCCESS`);
    expect(attempt.current().phase).toBe('waiting');
    const body = new URLSearchParams({ id: world.gatewayPayments()[0]!.id, ending: 'paid' });
    handleCheckoutRedirect(a, attempt.current(), (await fetch(address, { method: 'POST', body })).url);
    await reaches(attempt, 'completed');
    // The redirect completes the bill without the gateway's transaction id, so the refund has to
    // look that up before it can give the 43.50 back.
    updateTransactionStatus(a, billId, 'Refunded', 'Cold');
    await until(cafe.remoteBills).toMatchObject([{ status: 'Refunded', paymentGateway_transStatus: 'FULL_REFUNDED' }]);
    expect(ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
  });

  test('is asked about at once when one for another amount takes its place', async () => {
    const cafe = await openGatewayCafe();
    const { a, world, notices } = cafe;
    runGateways(a, NEVER_MS);
    const billId = order(a, 1, FOR_43_50);
    const first = await offer(cafe, 'Revenue Monster');
    await cancelGatewayPayment(a, first);
    // One rice more makes 53.50, so the page for 43.50 no longer fits and a new attempt takes its
    // place on the bill.
    order(a, 1, { itemId: 'rice', qty: 1 });
    const second = await offer(cafe, 'Revenue Monster');
    const { orderId } = first.current().references;
    await until(() => notices).toMatchObject([{ alertType: 'warn', description: expect.stringContaining(orderId) }]);
    // The first page is left among the open refunds as untraceable, and the warning gives its
    // order id so that staff can look it up. The second attempt still completes on its own.
    expect(openRefundsOf(billOf(a, billId)).map(isUntraceable)).toEqual([true]);
    handleCheckoutRedirect(a, second.current(), `${world.gateways}/landing?status=SUCCESS`);
    await reaches(second, 'completed');
  });

  // The three cases differ in when the second till last pulled the bill: before any page, while
  // the first was open, or after it was refused. In each it holds older gateway fields than the
  // row does, and its upload of a remark must not put those back.
  test.each(['unknown', 'open', 'refused'])(
    'stays on its row when another terminal, to which the page before it is %s, changes the remark',
    async (before) => {
      const cafe = await openGatewayCafe();
      const { a, b, world } = cafe;
      runGateways(a, NEVER_MS);
      const billId = order(a, 1, FOR_43_50);
      await push(a);
      if (before === 'unknown') await syncTransactionsSupa_byId(b, billId);
      const first = await offer(cafe, 'Revenue Monster');
      if (before === 'refused') {
        handleCheckoutRedirect(a, first.current(), `${world.gateways}/landing?status=FAILED`);
        // Forced, so that the refusal is surely on the row before the other till pulls it.
        await uploadTransactions(a, [billId], { force: true });
      }
      if (before !== 'unknown') await syncTransactionsSupa_byId(b, billId);
      await cancelGatewayPayment(a, first);
      await offer(cafe, 'Revenue Monster', 2000);
      const gatewayFieldsOnRow = () =>
        Object.entries(cafe.remoteBills()[0]!).filter(([name]) => name.startsWith('paymentGateway'));
      // All gateway columns are compared as one set, since a single stale column would be enough
      // to part the payment from its bill.
      const offered = gatewayFieldsOnRow();
      updateTransactionRemark(b, billId, 'window');
      await push(b);
      expect(cafe.remoteBills()).toMatchObject([{ transaction_remarks: 'window' }]);
      expect(gatewayFieldsOnRow()).toEqual(offered);
    },
  );

  // The reverse of the case above: the till with the outdated page is the one that first offered.
  // Its upload must spare the page that the other till has since put on the row, or that payment
  // could not complete.
  test('stays on its row when the terminal that has left another page for the bill changes the remark', async () => {
    const cafe = await openGatewayCafe();
    const { a, b, world } = cafe;
    for (const till of [a, b]) runGateways(till);
    const billId = order(a, 1, FOR_43_50);
    await cancelGatewayPayment(a, await offer(cafe, 'Revenue Monster'));
    await syncTransactionsSupa_byId(b, billId);
    openTrans(b, table(1));
    const second = charge(b, 'Revenue Monster');
    await reaches(second, 'waiting');
    updateTransactionRemark(a, billId, 'window');
    await push(a);
    world.endGatewayPayment('paid');
    await reaches(second, 'completed');
  });

  test('is believed by its row: not by an event alone, and not undone by an upload', async () => {
    const cafe = await openGatewayCafe();
    const { a, world, company } = cafe;
    runGateways(a, NEVER_MS);
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'Revenue Monster');
    // Calls the listeners directly, as an event from the back end would. While the row does not
    // confirm the payment, such an event must change nothing, so the cancel after the first call
    // still gives 'left' and not 'paid'.
    const hear = () => {
      for (const listener of a.backend.realtimeSocket.listeners('payment_status_updated'))
        listener({ orderId: billId, status: 'SUCCESS' });
    };
    hear();
    expect(await cancelGatewayPayment(a, attempt)).toBe('left');
    // Charging the same amount again takes up the attempt that was left, with the page the guest
    // may still have open.
    expect(charge(a, 'Revenue Monster').current()).toMatchObject({ id: attempt.current().id, isLeft: false });
    // The till's own copy is made to say 'pending', so the forced upload after the payment would
    // wipe out the success on the row if it sent that field along.
    a.db.write((tx) => tx.update('TransactionV2', billId, { paymentGatewayTransStatus: 'pending' }));
    world.endGatewayPayment('paid');
    await uploadTransactions(a, [billId], { force: true });
    // The row now calls the bill Paid although no till has entered the money. The attempt must
    // still enter it, and once only.
    world.update(company, 'transactions', {}, { status: 'Paid' });
    await syncTransactionsSupa_byId(a, billId);
    hear();
    await reaches(attempt, 'completed');
    expect(billOf(a, billId).payments).toMatchObject([{ payAmt: 4350 }]);
  });
});

// Here the answer is lost or comes too late, so the terminal cannot know whether the card was
// charged. The attempt becomes 'unsure' and waits for someone to read the card terminal.
test.each(['loseAnswer', 'timeOut'] as const)(
  'staff say what the card terminal shows after a %s, and nothing is charged again',
  async (kind) => {
    const cafe = await openGatewayCafe();
    const { a, world } = cafe;
    runGateways(a);
    const billId = order(a, 1, FOR_43_50);
    world.addGatewayFault({ path: 'cloud_cardpay', kind });
    const attempt = await offer(cafe, 'YeahPay');
    world.endGatewayPayment('paid');
    await reaches(attempt, 'unsure');
    // Cancelling does not settle the doubt. The bill still lists 43.50 as possibly paid, and a
    // charge by another method leads back to this attempt, so the guest cannot be charged twice.
    await cancelGatewayPayment(a, attempt);
    expect(doubtfulPaymentsOn(a.db, billOf(a, billId), true)).toMatchObject([{ gateway: 'yeahPayCard', amount: 4350 }]);
    expect(charge(a, 'Fiuu').current().id).toBe(attempt.current().id);
    // Staff confirm the payment. From here it counts as any other, and the refund reaches the same
    // single entry in the ledger.
    completeGatewayPayment(a, attempt.current());
    await reaches(attempt, 'completed');
    updateTransactionStatus(a, billId, 'Refunded');
    await until(() => ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
  },
);

test('staff say that a hung card terminal shows no payment, and the bill keeps its reference', async () => {
  const cafe = await openGatewayCafe();
  const { a, world } = cafe;
  runGateways(a);
  const billId = order(a, 1, FOR_43_50);
  const hung = await offer(cafe, 'YeahPay');
  await cancelGatewayPayment(a, hung);
  expect(charge(a, 'Fiuu').current()).toMatchObject({ id: hung.current().id, phase: 'unsure' });
  // False means that staff saw no payment on the card terminal. Only after that word may another
  // gateway be used.
  completeGatewayPayment(a, hung.current(), false);
  const attempt = await offer(cafe, 'Fiuu');
  world.endGatewayPayment('paid');
  await reaches(attempt, 'completed');
  const { transId } = hung.current().references;
  // Staff's word frees the bill but proves nothing, so the attempt stays beside the completed
  // payment as 'unproven' and keeps the reference by which the money could be traced.
  expect(openRefundsOf(billOf(a, billId))).toMatchObject([{ phase: 'unproven', references: { transId } }]);
  // It had charged the guest after all.
  world.endGatewayPayment('paid');
  // The late card charge goes back in full, while the Fiuu payment that settled the bill is
  // untouched.
  await until(() => ledgerOf(cafe)).toEqual([
    ['paid', 4350, 4350],
    ['paid', 4350, 0],
  ]);
  await hasNoAttempt(a, billId);
});

describe("a bill closed on staff's word under a code", () => {
  // Completes the bill while the code is still open at the gateway: staff say that the guest has
  // paid, and the gateway has not yet confirmed it. The tests below differ in how the code ends
  // afterwards.
  async function closed(title = 'Fiuu') {
    const cafe = await openGatewayCafe();
    const { a } = cafe;
    runGateways(a);
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, title);
    completeGatewayPayment(a, attempt.current());
    await reaches(attempt, 'completed');
    return { ...cafe, billId, attempt };
  }

  test('says so on every till when the code ends unpaid, and nothing is asked back from the gateway', async () => {
    const cafe = await closed();
    const { a, b, world, billId, notices } = cafe;
    expect(billOf(a, billId)).toMatchObject({ status: 'Paid', paymentGatewayTransStatus: 'Success' });
    world.endGatewayPayment('expired');
    // The bill stays Paid, so the warning is what tells staff that 43.50 was never received.
    await until(() => notices).toMatchObject([{ alertType: 'warn', description: expect.stringContaining('43.50') }]);
    await push(a);
    await syncTransactionsSupa_byId(b, billId);
    for (const till of [a, b]) expect(missingPaymentOf(billOf(till, billId))).toMatchObject({ payAmt: 4350 });
    // Nothing came in, so there is nothing to give back, by hand or online, and no refund request
    // may go out.
    expect(refundPlanOf(a, billOf(a, billId))).toEqual({ byHand: [], online: undefined });
    updateTransactionStatus(a, billId, 'Refunded');
    await hasNoAttempt(a, billId);
    expect(world.gatewayRequests('refund.php')).toEqual([]);
  });

  // Refunded before the money arrives, the attempt has to remember the request and send the
  // payment back once it comes. Refunded after, it is an ordinary online refund. Both must end
  // with 4350 taken and 4350 returned.
  test.each(['before', 'after'])(
    'keeps money that comes, and gives it back when it is refunded %s that',
    async (when) => {
      const cafe = await closed();
      const { a, world, billId } = cafe;
      if (when === 'after') {
        world.endGatewayPayment('paid');
        // Money that comes as staff said it would clears the attempt without any notice.
        await hasNoAttempt(a, billId);
        expect(cafe.notices).toEqual([]);
      }
      expect(refundPlanOf(a, billOf(a, billId))).toMatchObject({ byHand: [], online: { amount: 4350 } });
      updateTransactionStatus(a, billId, 'Refunded');
      if (when === 'before') world.endGatewayPayment('paid');
      await until(() => ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
      await hasNoAttempt(a, billId);
    },
  );

  test.each(['paid', 'expired'] as const)(
    'leaves no refund open when another till refunds it before the code is %s',
    async (ending) => {
      const cafe = await closed();
      const { a, b, world, billId } = cafe;
      await push(a);
      await syncTransactionsSupa_byId(b, billId);
      runGateways(b);
      updateTransactionStatus(b, billId, 'Refunded');
      // The second till's refund fails because the gateway has received no payment yet. That
      // failure must not outlive the code: the first till, which still watches it, returns the
      // money if it comes and clears the status if it does not.
      await until(() => cafe.remoteBills()[0]?.paymentGateway_transStatus).toBe('Refund failed');
      await syncTransactionsSupa_byId(a, billId);
      world.endGatewayPayment(ending);
      await hasNoAttempt(a, billId);
      // Paid gives 4350 taken and 4350 returned; expired gives nothing returned.
      expect(ledgerOf(cafe)).toEqual([[ending, 4350, ending === 'paid' ? 4350 : 0]]);
      await until(() => cafe.remoteBills()[0]?.paymentGateway_transStatus).not.toBe('Refund failed');
      await syncTransactionsSupa_byId(b, billId);
      for (const till of [a, b]) expect(openRefundsOf(billOf(till, billId))).toEqual([]);
    },
  );
});

test("a payment is made with its own method's account, and begins by itself after an outage noticed late", async () => {
  const cafe = await openGatewayCafe();
  const { a, world } = cafe;
  runGateways(a);
  const first = a.db.query('PaymentMethodV2').where("titleName CONTAINS 'Fiuu'").first()!;
  const secret_key = a.db.read('PaymentMethodV2', first.quarnSubFuncId, 'secret_key');
  // The first Fiuu method gets a key that does not work, and a copy with the right one is added
  // under a title in lower case. Looking the account up by gateway and not by the chosen method
  // would make the charge fail.
  a.db.write((tx) => {
    tx.update('PaymentMethodV2', first.quarnSubFuncId, { secret_key: 'of another account' });
    tx.create('PaymentMethodV2', { ...first, secret_key, quarnSubFuncId: 99, titleName: 'fiuu qr' });
  });
  const billId = order(a, 1, FOR_43_50);
  // Not awaited, so the terminal still takes itself for online when the charge starts. The attempt
  // therefore begins as 'creating' and turns 'offline' only when its request fails.
  void a.setNetwork('down');
  const attempt = charge(a, 'fiuu qr');
  expect(attempt.current().phase).toBe('creating');
  await reaches(attempt, 'offline');
  await a.setNetwork('up');
  await reaches(attempt, 'waiting');
  world.endGatewayPayment('paid');
  await reaches(attempt, 'completed');
  updateTransactionStatus(a, billId, 'Refunded');
  await until(() => ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
});

describe('who has paid is served', () => {
  test('after a stop between payment and completion', async () => {
    const cafe = await openGatewayCafe();
    const stop = runGateways(cafe.a);
    // Stops the bill from being settled after the payment has been stored, so the restarted
    // terminal has only the attempt in its 'paid' phase to go by.
    refuseNextCompletion(cafe.a);
    const billId = order(cafe.a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'Fiuu', 2000);
    cafe.world.endGatewayPayment('paid');
    await reaches(attempt, 'paid');
    const again = await restart(cafe, stop);
    // The restart completes the bill with both payments, 20.00 in cash and 23.50 through the
    // gateway, and charges nothing again.
    await until(() => billOf(again, billId)).toMatchObject({ status: 'Paid', totalPayAmt: 4350, gatewayAttempt: null });
    expect(ledgerOf(cafe)).toEqual([['paid', 2350, 0]]);
  });

  test('when the total has changed: the charge stands and the rest is paid otherwise', async () => {
    const cafe = await openGatewayCafe();
    const { a } = cafe;
    runGateways(a);
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'Fiuu');
    // The guest pays 43.50 on a bill that now stands at 53.50, so it cannot complete by itself.
    // The charge is kept with a failure noted on it, and 10.00 is open.
    order(a, 1, { itemId: 'rice', qty: 1 });
    cafe.world.endGatewayPayment('paid');
    await until(() => chargedAttemptOf(a.db, billId)?.failure).toBeTruthy();
    // With its title changed, cash can no longer be told by the word 'Cash'. The refund plan below
    // must still count it as money given by hand.
    a.db.write((tx) => tx.update('PaymentMethodV2', CASH.quarnSubFuncId, { titleName: 'Tunai' }));
    enterPayment(a, CASH, 5000);
    const checked = checkOpenBill(a);
    // While a charge waits to be used, no further gateway payment may start on the bill.
    expect(startGatewayPayment(a, checked)).toEqual({ refusal: 'alreadyCharged' });
    completeTransaction(a, checked);
    expect(attempt.current().phase).toBe('completed');
    expect(billOf(a, billId)).toMatchObject({ gatewayAttempt: null, paymentGatewayTransStatus: 'Success' });
    // 50.00 in cash for the open 10.00 leaves 40.00 change, so 10.00 goes back by hand and the
    // whole 43.50 online.
    expect(refundPlanOf(a, billOf(a, billId))).toMatchObject({
      byHand: [{ method: 'Tunai', amount: 1000 }],
      online: { amount: 4350 },
    });
  });

  test('when the total has fallen: the difference is change, and a refund gives back the rest', async () => {
    const cafe = await openGatewayCafe();
    const { a } = cafe;
    runGateways(a);
    const billId = order(a, 1, FOR_43_50, { itemId: 'rice', qty: 1 });
    // Fish and rice make 53.50; less 5.00 in cash, 48.50 is charged. Without the fish only 10.00
    // is due.
    const attempt = await offer(cafe, 'Fiuu', 500);
    deleteTransItem(a, unpaidLinesOf(a.db, billId).where("itemId == 'fish'").first()!);
    cafe.world.endGatewayPayment('paid');
    await until(() => chargedAttemptOf(a.db, billId)?.failure).toBeTruthy();
    clearPayments(a);
    // The check made before the dish was removed no longer fits the bill, so completing with it
    // fails. The fresh check on the next line takes the new total.
    expect(completeCharged(a, attempt.current().sale!.checked).type).toBe('failed');
    completeTransaction(a, checkOpenBill(a));
    updateTransactionPayment(a, billId, CARD);
    // The payment keeps its full 48.50 and the change is 38.50. The correction to another card
    // method alters neither, so the refund asks the gateway for the difference, 10.00.
    expect(billOf(a, billId)).toMatchObject({ grandTotal: 1000, payments: [{ payAmt: 4850 }], changeAmt: 3850 });
    updateTransactionStatus(a, billId, 'Refunded');
    await until(() => ledgerOf(cafe)).toEqual([['paid', 4850, 1000]]);
  });

  // The card terminal's answer cannot be asked for again. When the first write is refused, the
  // answer has to be held and stored by a later try, or a paid bill would stay open.
  test("when the disk refuses the card terminal's answer, which comes only once", async () => {
    const cafe = await openGatewayCafe();
    const { a, world } = cafe;
    onTestFinished(startGateways(a));
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'YeahPay');
    refuseNextWrite(a);
    world.endGatewayPayment('paid');
    await reaches(attempt, 'completed');
    expect(billOf(a, billId)).toMatchObject({ status: 'Paid', paymentGatewayTransStatus: 'Success' });
  });

  // With both writes refused, the failure must still reach the bill in the end, so that staff see
  // a charge waiting and do not ask the guest for money again.
  test('when the disk refuses both the completion and the note of its failure', async () => {
    const cafe = await openGatewayCafe();
    const { a, world } = cafe;
    onTestFinished(startGateways(a));
    refuseNextCompletion(a);
    const billId = order(a, 1, FOR_43_50);
    await offer(cafe, 'YeahPay');
    world.endGatewayPayment('paid');
    await until(() => chargedAttemptOf(a.db, billId)?.failure).toBeTruthy();
  });

  test('when staff cancel a moment after the payment', async () => {
    const cafe = await openGatewayCafe();
    runGateways(cafe.a, NEVER_MS);
    order(cafe.a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'Fiuu');
    cafe.world.endGatewayPayment('paid');
    // The terminal has not yet heard of the payment, so the cancel has to ask the gateway before
    // it lets go. 'paid' tells staff that it came too late, and the bill completes.
    expect(await cancelGatewayPayment(cafe.a, attempt)).toBe('paid');
    await reaches(attempt, 'completed');
  });
});

describe.each(['Revenue Monster', 'Fiuu', 'YeahPay'])('money that comes through %s after a cancel', (title) => {
  // 'left' ends the attempt for staff, but the gateway may still take the money, so the terminal
  // goes on watching it. The pull just before the cancel must not have erased the attempt from the
  // bill.
  async function cancelled() {
    const cafe = await openGatewayCafe();
    runGateways(cafe.a);
    const billId = order(cafe.a, 1, FOR_43_50);
    await push(cafe.a);
    const attempt = await offer(cafe, title);
    // The upload of the dishes is followed by a pull, as is a notice from another terminal.
    await syncTransactionsSupa_byId(cafe.a, billId);
    expect(await cancelGatewayPayment(cafe.a, attempt)).toBe('left');
    return { ...cafe, billId, attempt };
  }

  // The bill is still open and the amount still fits, so the money settles it as if nobody had
  // cancelled. Staff have left the payment by then and learn of it from the banner.
  test('pays the bill, and a banner says so', async () => {
    const { a, world, billId, notices } = await cancelled();
    world.endGatewayPayment('paid');
    await until(() => notices).toMatchObject([{ alertType: 'success' }]);
    expect(billOf(a, billId)).toMatchObject({ status: 'Paid', paymentGatewayTransStatus: 'Success' });
  });

  // Cash has closed the bill, so the online money is surplus and goes back. When the cash was
  // taken at the second till, the first learns of it only from the back end.
  test.each(['here', 'elsewhere'])('goes back, once, when cash was taken %s', async (where) => {
    const cafe = await cancelled();
    const { a, b, world, billId, notices } = cafe;
    if (where === 'elsewhere') {
      await push(a);
      await syncTransactionsSupa_byId(b, billId);
      openTrans(b, table(1));
    }
    const cashier = where === 'here' ? a : b;
    pay(cashier);
    await push(cashier);
    world.endGatewayPayment('paid');
    await reaches(cafe.attempt, 'refunded');
    await push(a);
    await syncTransactionsSupa_byId(a, billId);
    expect(billOf(a, billId).payments).toMatchObject([{ payMethodName: 'Cash' }]);
    // Correcting the method afterwards must not link the bill to money already returned. The
    // refund is then by hand, and the ledger still shows one return of 4350.
    correctTo(a, billId, title);
    expect(refundPlanOf(a, billOf(a, billId))).toMatchObject({ byHand: [{ amount: 4350 }], online: undefined });
    updateTransactionStatus(a, billId, 'Refunded');
    expect(billOf(a, billId).gatewayAttempt).toBeNull();
    expect(ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
    await until(() => notices).toMatchObject([{ alertType: 'info' }]);
  });

  // YeahPay names a payment only in its answer, so nothing tells that the correction means this one.
  test.skipIf(title === 'YeahPay')(
    'is kept, and can go back, when staff had taken it for cash and corrected that',
    async () => {
      const cafe = await cancelled();
      const { a, world, billId } = cafe;
      pay(a);
      // The correction comes before the money here. It says that the guest paid by this gateway,
      // so the late payment is the bill's own and is kept until the bill itself is refunded.
      correctTo(a, billId, title);
      await push(a);
      world.endGatewayPayment('paid');
      await hasNoAttempt(a, billId);
      expect(ledgerOf(cafe)).toEqual([['paid', 4350, 0]]);
      updateTransactionStatus(a, billId, 'Refunded');
      await until(() => ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
    },
  );

  // The code ends unpaid and cash pays the bill. The traces of the attempt on the row must not
  // make either till take the bill for one paid online.
  test('is no part of a bill that was paid in cash, whatever that is corrected to', async () => {
    const cafe = await cancelled();
    const { a, b, world, billId } = cafe;
    await push(a);
    pay(a);
    world.endGatewayPayment('expired');
    await hasNoAttempt(a, billId);
    await push(a);
    await syncTransactionsSupa_byId(b, billId);
    for (const till of [a, b]) {
      const bill = billOf(till, billId);
      expect(gatewayPaymentOf(bill)).toBeUndefined();
      expect(bill.payments.map((payment) => walletOf(bill, payment))).toEqual([undefined]);
    }
    correctTo(a, billId, title);
    // Even a correction to that gateway's title finds no payment to give back, so no refund
    // request goes out.
    expect(refundPlanOf(a, billOf(a, billId)).online).toBeUndefined();
    updateTransactionStatus(a, billId, 'Refunded');
    expect(world.gatewayRequests().filter(({ path }) => /refund/.test(path))).toEqual([]);
  });
});

describe('when a table is split after its whole bill was offered', () => {
  async function splitAfterOffer(title: string, currency: string, where: 'here' | 'elsewhere') {
    const cafe = await openGatewayCafe(currency);
    const { a, b } = cafe;
    // An answer on its way when the line is cut would still come in.
    runGateways(a, where === 'here' ? NEVER_MS : undefined);
    runGateways(b);
    const billId = order(a, 1, { itemId: 'rice', qty: 4 });
    // Four rice are offered as one payment of 40.00. Two of them are then paid in cash as a part,
    // which leaves 20.00 open on the main bill while the payment for 40.00 can still arrive.
    const attempt = await offer(cafe, title);
    await push(a);
    if (where === 'here') await cancelGatewayPayment(a, attempt);
    await syncTransactionsSupa_byId(b, billId);
    openTrans(b, table(1));
    const line = transItemsOf(a.db, billId).first()!;
    const payUnits = (till: Terminal, qty: number) => payPart(till, [{ ...line, qty }]);
    const cashier = where === 'here' ? a : b;
    payUnits(cashier, 2);
    await push(cashier);
    // Both tills push before either pulls. If each did both in turn, the first would pull before
    // the second's changes were in the back end.
    const meet = async () => {
      for (const till of [a, b]) await push(till);
      for (const till of [a, b]) await syncTransactionsSupa_byId(till, billId);
    };
    await meet();
    return { ...cafe, billId, attempt, payUnits, meet };
  }
  const chargesOn = ({ a, b }: Cafe, billId: string) => [a, b].map((till) => chargeFor(till.db, billId)?.amount);

  // The 40.00 fits neither the part already paid nor the rest. Even while the first till is
  // offline, the second must not take it for a charge on the bill; once back online, the first
  // returns it and the last two units are paid in cash.
  test.each(['Revenue Monster', 'Fiuu'])('money that still comes through %s pays for no part', async (title) => {
    const cafe = await splitAfterOffer(title, 'MYR', 'here');
    const { a, b, world, billId, notices } = cafe;
    await a.setNetwork('down');
    world.endGatewayPayment('paid');
    await syncTransactionsSupa_byId(b, billId);
    expect(chargesOn(cafe, billId)).toEqual([undefined, undefined]);
    await a.setNetwork('up');
    await reaches(cafe.attempt, 'refunded');
    await cafe.meet();
    expect(chargesOn(cafe, billId)).toEqual([undefined, undefined]);
    for (const till of [a, b]) expect(doubtfulPaymentsOn(till.db, billOf(till, billId), true)).toEqual([]);
    expect(cafe.payUnits(b, 2).payments).toMatchObject([{ payMethodName: 'Cash', payAmt: 2000 }]);
    expect(ledgerOf(cafe)).toEqual([['paid', 4000, 4000]]);
    expect(notices).toMatchObject([{ alertType: 'info' }]);
  });

  test.each(GATEWAYS)('money through %s that pays a part at another till stays there', async (title, currency) => {
    const cafe = await splitAfterOffer(title, currency, 'elsewhere');
    const { a, b, world, billId } = cafe;
    world.endGatewayPayment('paid');
    await until(() => chargedAttemptOf(a.db, billId)?.failure).toBeTruthy();
    await cafe.meet();
    // Here the payment had not been cancelled, so the 40.00 stands as a charge on the main bill,
    // and both tills can see it and use it.
    expect(chargesOn(cafe, billId)).toEqual([4000, 4000]);
    const part = cafe.payUnits(b, 1);
    // One unit costs 10.00, so the second till uses up the charge and hands out 30.00 change.
    expect(part).toMatchObject({ payments: [{ payAmt: 4000 }], changeAmt: 3000 });
    // The first till still holds the charge as its own when it uploads this remark. The upload
    // must not bring the charge back after the second till has used it.
    updateTransactionRemark(a, billId, 'window');
    await cafe.meet();
    await reaches(cafe.attempt, 'completed');
    await cafe.meet();
    expect(chargesOn(cafe, billId)).toEqual([undefined, undefined]);
    expect(ledgerOf(cafe)).toEqual([['paid', 4000, 0]]);
    updateTransactionStatus(a, part.id, 'Refunded');
    // 40.00 less the 30.00 change leaves 10.00 to go back through the gateway, and the till that
    // did not sell the part can ask for it.
    await until(() => ledgerOf(cafe)).toEqual([['paid', 4000, 1000]]);
    expect(cafe.notices).toEqual([]);
  });
});

describe('when the till that offered the payment is out of touch', () => {
  // The first till offers the payment and then loses its network before the guest pays, so the
  // second learns of the money from the back end. The optional step lets the second till act on
  // the bill before that.
  async function paidMeanwhile(title: string, meanwhile?: (cashier: Terminal) => void) {
    const cafe = await openGatewayCafe();
    const { a, b, world } = cafe;
    runGateways(a);
    const billId = order(a, 1, FOR_43_50);
    await push(a);
    const attempt = await offer(cafe, title);
    await a.setNetwork('down');
    await syncTransactionsSupa_byId(b, billId);
    openTrans(b, table(1));
    meanwhile?.(b);
    await push(b);
    world.endGatewayPayment('paid');
    return { ...cafe, billId, attempt };
  }

  test('another one closes the bill with it, and asks for nothing more', async () => {
    const cafe = await paidMeanwhile('Revenue Monster');
    const { a, b, billId } = cafe;
    await syncTransactionsSupa_byId(b, billId);
    // The payment is already known as a charge on the bill, so it must not be listed as doubtful
    // as well, or staff would be asked to look into settled money.
    expect(doubtfulPaymentsOn(b.db, billOf(b, billId), true)).toEqual([]);
    keepChargedPayment(b);
    completeTransaction(b, checkOpenBill(b));
    await push(b);
    await a.setNetwork('up');
    // Back online, the first till finds that its payment has closed the bill at the other one. It
    // ends its attempt without entering the money a second time and without sending it back.
    await reaches(cafe.attempt, 'completed');
    for (const till of [a, b])
      expect(billOf(till, billId)).toMatchObject({ payments: [{ payMethodName: 'Revenue Monster', payAmt: 4350 }] });
    expect([ledgerOf(cafe), cafe.notices]).toEqual([[['paid', 4350, 0]], []]);
    runGateways(b);
    updateTransactionStatus(b, billId, 'Refunded');
    await until(() => ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
  });

  // The first till's own attempt completes after the refund has already failed at the second.
  // Completing must not write a plain success over the open refund, or the guest's 43.50 would be
  // forgotten.
  test('a refund that has failed at the one that closed the bill stays open at both', async () => {
    const { a, b, billId, attempt } = await paidMeanwhile('Revenue Monster');
    await syncTransactionsSupa_byId(b, billId);
    keepChargedPayment(b);
    completeTransaction(b, checkOpenBill(b));
    await push(b);
    runGateways(b);
    await b.setNetwork('down');
    updateTransactionStatus(b, billId, 'Refunded');
    await until(() => openRefundsOf(billOf(b, billId))).toHaveLength(1);
    await b.setNetwork('up');
    await push(b);
    await a.setNetwork('up');
    await syncTransactionsSupa_byId(a, billId);
    await reaches(attempt, 'completed');
    expect(openRefundsOf(billOf(a, billId))).toMatchObject([{ amount: 4350 }]);
  });

  // Each till completes the bill from its own knowledge of one payment: the first by the redirect
  // while offline, the second by the charge on the row. The row must end with 4350 once and
  // without a remark about a second payment.
  test('nothing is asked back when both close it with the same payment', async () => {
    const cafe = await paidMeanwhile('Revenue Monster');
    const { a, b, world, billId, attempt } = cafe;
    await syncTransactionsSupa_byId(b, billId);
    handleCheckoutRedirect(a, attempt.current(), `${world.gateways}/landing?status=SUCCESS`);
    await reaches(attempt, 'completed');
    keepChargedPayment(b);
    completeTransaction(b, checkOpenBill(b));
    await push(b);
    await a.setNetwork('up');
    await push(a);
    expect(cafe.remoteBills()).toMatchObject([{ totalPayAmt: 4350, transaction_remarks: null }]);
    expect(cafe.notices).toEqual([]);
  });

  test.each(['Revenue Monster', 'Fiuu'])(
    'money through %s goes back once another one has taken cash',
    async (title) => {
      // Cash closes the bill at the second till before the guest pays online, so the first finds
      // it closed on its return and sends the money back.
      const cafe = await paidMeanwhile(title, (cashier) => void pay(cashier));
      await cafe.a.setNetwork('up');
      await reaches(cafe.attempt, 'refunded');
      expect(billOf(cafe.a, cafe.billId).payments).toMatchObject([{ payMethodName: 'Cash' }]);
      expect(ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
    },
  );
});

test('when two tills take the rest of a bill that grew, only that is asked back', async () => {
  const cafe = await openGatewayCafe();
  const { a, b, world, notices } = cafe;
  runGateways(a);
  const billId = order(a, 1, FOR_43_50);
  await offer(cafe, 'Fiuu');
  order(a, 1, { itemId: 'rice', qty: 1 });
  world.endGatewayPayment('paid');
  await until(() => cafe.remoteBills()[0]?.paymentGateway_transStatus).toBe('Success');
  await push(a);
  await syncTransactionsSupa_byId(b, billId);
  openTrans(b, table(1));
  for (const till of [a, b]) {
    clearPayments(till);
    // Each till enters the known charge of 43.50 and takes the remaining 10.00 of 53.50 in cash.
    // The charge is the same money at both, so only one 10.00 is too much.
    keepChargedPayment(till);
    enterPayment(till, CASH);
    completeTransaction(till, checkOpenBill(till));
  }
  await push(a);
  await push(b);
  // The first till pushes first, so the second one's cash is the surplus that the remark and the
  // notice name.
  expect(cafe.remoteBills()).toMatchObject([{ transaction_remarks: 'Second payment on POS2: Cash $10.00' }]);
  expect(notices).toMatchObject([{ title: 'Give back Cash $10.00' }]);
});

test('a refund at two tills is no money lost when the gateway gives it back', async () => {
  const cafe = await openGatewayCafe();
  const { a, b, world } = cafe;
  const stop = runGateways(a);
  const billId = order(a, 1, FOR_43_50);
  const attempt = await offer(cafe, 'Fiuu');
  world.endGatewayPayment('paid');
  await reaches(attempt, 'completed');
  await push(a);
  await syncTransactionsSupa_byId(b, billId);
  // With the gateway work stopped, the refunds are recorded at both tills but not sent. Since the
  // gateway is to return the money, two refunds of one bill are no cause for a warning about cash.
  stop();
  for (const till of [a, b]) updateTransactionStatus(till, billId, 'Refunded');
  await push(a);
  await push(b);
  expect(cafe.notices).toEqual([]);
});

test('Midtrans gets a new order id for each charge of a bill, also when the last one is forgotten', async () => {
  const cafe = await openGatewayCafe('IDR');
  const { a, world } = cafe;
  runGateways(a);
  const billId = order(a, 1, FOR_43_50);
  for (const isForgotten of [false, true, false]) {
    const attempt = await offer(cafe, 'Midtrans');
    await cancelGatewayPayment(a, attempt);
    await reaches(attempt, 'failed');
    // Erases the last order id from the bill after the second charge. The third must still get
    // '-3', because repeating an id that the gateway has already seen would not start a new
    // payment.
    if (isForgotten) a.db.write((tx) => tx.update('TransactionV2', billId, { paymentGatewayOrderId: '' }));
  }
  const base = billOf(a, billId).receiptNo.replace('#', '');
  expect(world.gatewayPayments()).toMatchObject(
    ['', '-2', '-3'].map((end) => ({ reference: base + end, state: 'cancelled' })),
  );
  // All three charges were cancelled and cash paid the bill, so its refund starts nothing at a
  // gateway.
  pay(a);
  updateTransactionStatus(a, billId, 'Refunded');
  expect(billOf(a, billId).gatewayAttempt).toBeNull();
});

test.each(['offline', 'cut off', 'refused'])(
  'a refund that is %s is not repeated by itself, but stays on the bill until any terminal has sent it again',
  async (trouble) => {
    const cafe = await openGatewayCafe();
    const { a, b, world, notices } = cafe;
    const stop = runGateways(a);
    const billId = order(a, 1, FOR_43_50);
    const attempt = await offer(cafe, 'Fiuu');
    world.endGatewayPayment('paid');
    await reaches(attempt, 'completed');
    if (trouble === 'offline') await a.setNetwork('down');
    // The gateway receives the refund but its answer is held back, so the restart below happens
    // while the outcome is unknown.
    if (trouble === 'cut off') world.addGatewayFault({ path: 'refund.php', kind: 'hold' });
    const { methodId } = attempt.current().sale!;
    // The key is changed at this till alone, so the other one can still send the refund later.
    if (trouble === 'refused') a.db.write((tx) => tx.update('PaymentMethodV2', methodId, { secret_key: 'wrong' }));
    updateTransactionStatus(a, billId, 'Refunded');
    if (trouble === 'cut off') await until(() => world.gatewayRequests('refund.php')).toHaveLength(1);
    const terminal = trouble === 'cut off' ? await restart(cafe, stop) : a;
    const description = expect.stringContaining(attempt.current().references.transId);
    await until(() => notices).toMatchObject([{ title: 'Failed to online refund', alertType: 'warn', description }]);
    // Offline, nothing was sent; in the other two cases one request went out. A repeat without
    // being asked could pay the guest twice when only the answer was lost.
    expect(world.gatewayRequests('refund.php')).toHaveLength(trouble === 'offline' ? 0 : 1);

    if (terminal === a) await a.setNetwork('up');
    await push(terminal);
    await syncTransactionsSupa_byId(b, billId);
    runGateways(b);
    // Both tills list the refund as owed, so staff at either can send it again.
    for (const till of [terminal, b])
      expect(openRefundsOf(billOf(till, billId))).toMatchObject([{ phase: 'owed', amount: 4350 }]);
    const [refund] = openRefundsOf(billOf(b, billId));
    // The loop runs once for each of the text's ten characters, so the refund is asked for ten
    // times in a row. The ledger must still show 4350 returned once.
    for (const _ of 'double tap') refundOnline(b, billId, refund!.id);
    await until(() => ledgerOf(cafe)).toEqual([['paid', 4350, 4350]]);
    // The one that was cut off had gone through after all, and the gateway says so.
    if (trouble === 'cut off') return;
    await until(cafe.remoteBills).toMatchObject([{ paymentGateway_transStatus: 'Refunded' }]);
    await syncTransactionsSupa_byId(terminal, billId);
    for (const till of [terminal, b]) expect(openRefundsOf(billOf(till, billId))).toEqual([]);
  },
);

test('a cancelled split pays every guest back, and its main bill pays nobody again', async () => {
  const cafe = await openGatewayCafe();
  const { a, world, notices } = cafe;
  runGateways(a, NEVER_MS);
  const billId = order(a, 1, { itemId: 'rice', qty: 4 });
  const { id, _id } = transItemsOf(a.db, billId).first()!;
  const partIds: string[] = [];
  for (const title of ['Revenue Monster', 'Revenue Monster', 'Fiuu']) {
    // Starts a new split of one unit before each offer, so every part costs 10.00.
    for (const action of [RESET_PAID_AMOUNT(), SET_IS_SPLIT(true), ADD_SPLIT_TRANSITEM({ id, _id, qty: 1 })])
      a.store.dispatch(action);
    const attempt = await offer(cafe, title);
    // The guest is back before the gateway has told the back end.
    if (title === 'Fiuu') completeGatewayPayment(a, attempt.current());
    else handleCheckoutRedirect(a, attempt.current(), `${world.gateways}/landing?status=SUCCESS`);
    await reaches(attempt, 'completed');
    world.endGatewayPayment('paid');
    partIds.push(attempt.current().paidBillId!);
    // Once a part is paid, the gateway's traces move from the main bill to the part. Left behind,
    // they would block the next offer or let the main bill claim the part's money.
    expect(billOf(a, billId)).toMatchObject({ gatewayAttempt: null, paymentGatewayType: '' });
  }
  await push(a);
  await syncTransactionsSupa_byId(a, billId);
  // Voids all three parts within one write, so three refunds start together, each on its own part.
  a.db.write(() => {
    for (const partId of partIds) updateTransactionStatus(a, partId, 'Voided');
  });
  for (const partId of partIds) await hasNoAttempt(a, partId);
  expect(ledgerOf(cafe)).toEqual(partIds.map(() => ['paid', 1000, 1000]));

  a.store.dispatch(RESET_PAID_AMOUNT());
  // The main bill says 'Success' although its gateway payments belonged to the parts. Refunding it
  // must therefore send nothing, as those guests already have their money back.
  expect(pay(a).paymentGatewayTransStatus).toBe('Success');
  updateTransactionStatus(a, billId, 'Refunded');
  expect(billOf(a, billId).gatewayAttempt).toBeNull();
  expect(notices).toEqual([]);
});

// Corrected to cash, the till pays the 43.50 out and the gateway must stay out of it. Corrected to
// card, the money goes back through the gateway and the till's cash is untouched.
test.each([
  { method: CASH, fromTill: 4350, fromGateway: 0 },
  { method: CARD, fromTill: 0, fromGateway: 4350 },
])('a bill corrected to $method.titleName is paid back once', async ({ method, fromTill, fromGateway }) => {
  const cafe = await openGatewayCafe();
  const { a, world } = cafe;
  openTestTill(a);
  runGateways(a);
  const billId = order(a, 1, FOR_43_50);
  const attempt = await offer(cafe, 'Fiuu');
  world.endGatewayPayment('paid');
  await reaches(attempt, 'completed');
  updateTransactionPayment(a, billId, method);
  const { byHand, online } = refundPlanOf(a, billOf(a, billId));
  expect([sumBy(byHand, ({ amount }) => amount), online?.amount ?? 0]).toEqual([fromTill, fromGateway]);
  updateTransactionStatus(a, billId, 'Refunded');
  await hasNoAttempt(a, billId);
  // The sign is dropped for the comparison, so only the size of the cash movement counts: 4350 for
  // cash, 0 for card.
  const refund = a.db.query('TillEntryV2').where("entryType == 'refund'").first()!;
  expect([Math.abs(refund.cashAmount), ledgerOf(cafe)]).toEqual([fromTill, [['paid', 4350, fromGateway]]]);
});

test('a test bill and an unknown gateway are refused before anything is stored', async () => {
  const { a } = await openGatewayCafe();
  const billId = order(a, 1, FOR_43_50);
  // A title that matches no gateway is refused by name, and a test bill is refused even with a
  // known gateway. Neither leaves an attempt on the bill that would later have to be settled.
  a.db.write((tx) => tx.update('PaymentMethodV2', 10, { titleName: 'Some Wallet' }));
  expect(startGatewayPayment(a, tenderGateway(a, 'Some Wallet'))).toEqual({ refusal: 'unknownGateway' });
  a.db.write((tx) => tx.update('TransactionV2', billId, { isTest: true }));
  expect(startGatewayPayment(a, tenderGateway(a, 'Fiuu'))).toEqual({ refusal: 'testBill' });
  expect(billOf(a, billId).gatewayAttempt).toBeNull();
});
