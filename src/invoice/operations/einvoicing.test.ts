/*
 * Plays e-invoicing through on signed-in terminals against simulated services: fetching the
 * configuration, following a bill's state, sending change notices and printing the slip. Most
 * tests open an outlet with openOutlet, then change what the service answers, cut the network or
 * hold back one answer to force a certain order of events. Results are read from the store, the
 * database, the printed paper and the calls that the service counted. Cleanup is registered with
 * onTestFinished, so it also runs after a failed expectation.
 */
import { order, pay, setUpCafe } from '@tests/support/cafe';
import { openPrintingCafe, withBadPort } from '@tests/support/printingCafe';
import { outletListener } from '@tests/support/standinClients';
import { openSignedInTerminal, startTestStandins, type TestTerminalOptions } from '@tests/support/terminal';
import { push } from '@tests/support/twoTerminals';
import { expect, onTestFinished, test, vi } from 'vitest';
import { SET_EINVOICE_CONFIG, SET_OUTLET, SET_PRINTING_LANGUAGE, SET_SAVED_PRINTERS } from '@/core/store';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { readEinvoiceConfig } from '../rules/einvoiceReplies';
import { summariseEinvoiceStatus } from '../rules/einvoiceStatus';
import { startEinvoiceChangeNotices } from './einvoiceChangeNotices';
import { einvoiceRequest } from './einvoiceClient';
import { startEinvoiceConfig } from './einvoiceConfig';
import { refreshEinvoiceConfig } from './einvoiceRefresh';
import { printEinvoiceSlip } from './einvoiceSlip';
import { watchEinvoiceState } from './einvoiceState';

/** A signed-in terminal whose outlet takes part. After `holdNext`, one answer of the service waits for `release`. */
async function openOutlet() {
  const world = await startTestStandins();
  const company = world.addCompany();
  world.setEinvoiceConfig(company.outletId, { enabled: true });
  let hold: ((release: () => void) => void) | undefined;
  const fetch: TestTerminalOptions['fetch'] = (send) => async (input, init) => {
    const answer = await send(input, init);
    // Looked at after the answer has come, so a held request has already been counted by the
    // service and carries the state of that moment, not of its release.
    if (!hold || !String(input).includes('/einvoice/')) return answer;
    // The body is read out and put in a new Response before the wait, so the held answer is
    // complete whatever happens to the network meanwhile.
    const [whole, onHeld] = [new Response(await answer.text(), answer), hold];
    // Emptied before the wait, so that later requests pass while this one is held.
    hold = undefined;
    await new Promise<void>(onHeld);
    return whole;
  };
  const terminal = await openSignedInTerminal(world, company, { fetch });
  onTestFinished(startEinvoiceConfig(terminal));
  const config = () => terminal.store.getState().einvoice;
  // The start above has already sent a request. This call joins it, or asks once more, so the
  // configuration is in the store before a test begins.
  await refreshEinvoiceConfig(terminal);
  const holdNext = () =>
    new Promise<() => void>((resolve) => {
      // The fetch above calls this resolve with the function that ends its own wait. Awaiting
      // holdNext's promise therefore means that an answer is now held, and gives the means to let
      // it go.
      hold = resolve;
    });
  async function setNetwork(state: 'up' | 'down') {
    world.setNetwork(state);
    // Has the terminal look at the network now, so that a test can go on knowing that the change
    // was noticed.
    await terminal.backend.checkNetwork();
  }
  return { world, company, terminal, config, holdNext, setNetwork };
}

// Here 1 for enabled and null for excludePlatformOrders both end as true, and the text '100' as no
// limit. A list loses only its wrong entries: 7 goes, 'Cash' stays.
test('fields of the wrong kind count as absent', () => {
  const reply = {
    enabled: 1,
    excludePlatformOrders: null,
    requestRequiredOver: '100',
    excludedPayments: ['Cash', 7],
    pageBaseUrl: 'http://a/',
  };
  expect(readEinvoiceConfig(reply, 'outlet', 'key')).toEqual({
    outletId: 'outlet',
    enabled: true,
    printQr: false,
    companyKey: 'key',
    pageBaseUrl: 'http://a',
    excludedPayments: ['Cash'],
    excludePlatformOrders: true,
    requestRequiredOver: null,
    currency: '',
    mode: 'on_request',
  });
});

// A web page is no JSON object and fails with status 200, which is not among the statuses that
// switch e-invoicing off, so the stored configuration stays. 403 and 404 clear it.
test.each([
  ['webPage', true],
  [403, false],
  [404, false],
] as const)('after the answer %s, e-invoicing is on: %s', async (fault, enabled) => {
  const { world, terminal, config } = await openOutlet();
  expect(config().enabled).toBe(true);
  world.setEinvoiceFault(fault);
  await refreshEinvoiceConfig(terminal);
  expect(config().enabled).toBe(enabled);
});

test('the configuration stays offline and signed out, and is fetched again with the network', async () => {
  const { world, company, terminal, config, setNetwork } = await openOutlet();
  await setNetwork('down');
  world.setEinvoiceConfig(company.outletId, { enabled: true, printQr: true });
  // Offline no refresher is registered, so this does nothing and the new printQr is not seen until
  // the network returns.
  await refreshEinvoiceConfig(terminal);
  expect(config()).toMatchObject({ enabled: true, printQr: false });
  await setNetwork('up');
  await expect.poll(() => config().printQr).toBe(true);

  await terminal.backend.signOut();
  await refreshEinvoiceConfig(terminal);
  // Without a token the request fails with 401 before anything is sent. A 401 does not clear the
  // configuration either, hence the last expectation.
  await expect(einvoiceRequest(terminal, '/any')).rejects.toMatchObject({ status: 401, code: 'not_signed_in' });
  expect(config().enabled).toBe(true);
});

test('triggers share a request, and its answer is dropped after a change of outlet', async () => {
  const { world, company, terminal, config, holdNext } = await openOutlet();
  // Opening the outlet has already asked for the configuration, so only calls from here on are
  // compared.
  const before = world.einvoiceCalls('pos-config').length;
  const held = holdNext();
  const refreshes = Promise.all([refreshEinvoiceConfig(terminal), refreshEinvoiceConfig(terminal)]);
  // The first outlet's answer must be under way before the outlet changes, or there would be
  // nothing outdated to drop.
  const release = await held;

  world.setEinvoiceConfig('second', { enabled: true, currency: 'SGD' });
  terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: 'second', selectedOutlet_name: 'Second' }));
  // Holds without polling, because the store watcher clears the former outlet's configuration
  // within the dispatch.
  expect(config().enabled).toBe(false);
  await expect.poll(() => config().outletId).toBe('second');
  // Let go only when the second outlet's configuration is stored, so a late answer that was
  // wrongly accepted would show in the next expectation.
  release();
  await refreshes;
  expect(config()).toMatchObject({ outletId: 'second', currency: 'SGD' });
  expect(world.einvoiceCalls('pos-config').slice(before)).toEqual([company.outletId, 'second']);
});

test("a bill's state follows its own notices, and a late answer never replaces a newer one", async () => {
  const { world, company, terminal, holdNext } = await openOutlet();
  terminal.backend.realtimeSocket.emit('join_outlet', company);
  // Notices go to those who have joined the outlet, so the join must be complete before the first
  // status is set.
  await expect.poll(() => world.joined(company.outletId)).toBe(1);
  const setStatus = (billId: string, status: string) =>
    world.setEinvoiceState(company.outletId, billId, { document: { status } });
  const reported: unknown[] = [];
  const held = holdNext();
  const watch = watchEinvoiceState(terminal, 'bill', (state) => reported.push(summariseEinvoiceStatus(state)));
  onTestFinished(watch.stop);
  const release = await held;

  // A notice about another bill causes no request, which the count of three at the end confirms.
  setStatus('another', 'invalid');
  setStatus('bill', 'queued');
  await expect.poll(() => reported).toEqual(['pending']);
  // The held answer has turn 1, and turn 2 has already been reported, so 1 <= 2 drops it. The
  // notice for 'valid' then brings turn 3.
  release();
  setStatus('bill', 'valid');
  await expect.poll(() => reported).toEqual(['pending', 'valid']);
  expect(world.einvoiceCalls('einvoice')).toEqual(['bill', 'bill', 'bill']);
});

test('a refund made offline cancels the e-invoice once the network is back', async () => {
  const { world, company, terminal, setNetwork } = await openOutlet();
  onTestFinished(startEinvoiceChangeNotices(terminal));
  setUpCafe(terminal);
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  const { id } = pay(terminal);
  // This upload of the paid bill leaves no notice, as its status is neither voided nor refunded.
  await push(terminal);
  world.setEinvoiceState(company.outletId, id, { document: { status: 'valid' } });

  await setNetwork('down');
  updateTransactionStatus(terminal, id, 'Refunded');
  // The failed upload announces nothing, so no notice can go out before the back end has the
  // refund.
  await expect(push(terminal)).rejects.toThrow();
  await setNetwork('up');
  // The listener joins before the upload that sets off the notice, or it could miss the event.
  const { heard } = await outletListener(world, company.outletId);
  await push(terminal);
  await expect.poll(() => heard).toContainEqual(['einvoice_status_changed', { transactionId: id }]);
  expect(world.einvoiceCalls('changed')).toEqual([id]);
});

// A web page fails with status 200 and 503 lies outside 400 to 499, so both notices stay stored.
// 404 is final and takes the notice off. The last column is the number of notices left and also of
// the calls still to come.
test.each([
  ['webPage', 'repeated', 1],
  [503, 'repeated', 1],
  [404, 'given up', 0],
] as const)('a change notice that meets %s is %s', async (fault, _, repeats) => {
  const { world, terminal, setNetwork } = await openOutlet();
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warned.mockRestore());
  const waiting = () => terminal.db.query('EinvoiceChangeNotice').count();
  const stop = startEinvoiceChangeNotices(terminal);
  setUpCafe(terminal);
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  const { id } = pay(terminal);
  world.setEinvoiceFault(fault);
  updateTransactionStatus(terminal, id, 'Refunded');
  await push(terminal);
  // The warning comes first, and the notice is kept or deleted in the same step after it, so the
  // count below is already settled.
  await expect.poll(() => warned.mock.calls.join()).toContain('did not confirm');
  expect(waiting()).toBe(repeats);

  // The terminal starts again without a network.
  stop();
  // With the network down, the first sending at the start does nothing; the stored notice goes out
  // on the change to online.
  await setNetwork('down');
  onTestFinished(startEinvoiceChangeNotices(terminal));
  world.clearFaults();
  await setNetwork('up');
  await expect.poll(waiting).toBe(0);
  // One failed call plus the repeats: two calls for a notice that was kept, one for a notice given
  // up.
  expect(world.einvoiceCalls('changed')).toEqual(Array(1 + repeats).fill(id));
});

test('the slip names the limit, and says when it was not printed', async () => {
  const { terminal, printers, receipt } = await openPrintingCafe();
  // Amounts are in hundredths: 20,000 is printed as RM200.00. The reply names no currency, and the
  // text still comes out in ringgit.
  terminal.store.dispatch(SET_EINVOICE_CONFIG(readEinvoiceConfig({ requestRequiredOver: 20_000 }, 'outlet-1', 'key')));
  expect(await printEinvoiceSlip(terminal, 'bill', 'http://127.0.0.1/key/bill', true)).toBe(true);
  await expect
    .poll(() => printers.papers('Receipt').join())
    .toMatch(/e-Invoice request.*Scan to request.*Over RM200\.00: an individual e-Invoice\nis required/s);
  // The slip reads the printing language at each call, so the second paper is Chinese without
  // anything being started again.
  terminal.store.dispatch(SET_PRINTING_LANGUAGE({ printingLanguage: 'cn' }));
  await printEinvoiceSlip(terminal, 'bill', 'http://127.0.0.1/key/bill', true);
  await expect.poll(() => printers.papers('Receipt')[1]).toContain('金额超过 RM200.00：\n必须单独开具电子发票，请在');

  // With a printer that cannot be reached, the result is false and not a rejection.
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(receipt)]));
  expect(await printEinvoiceSlip(terminal, 'bill', 'http://127.0.0.1/key/bill', false)).toBe(false);
});
