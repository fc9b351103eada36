import '@/resources/texts';
import { type ScreenScript, startScriptedScreen } from '@standins/kitchen/scriptedScreen';
import { order, setUpCafe, table } from '@tests/support/cafe';
import { setUpKitchenRouting } from '@tests/support/simulatedKitchen';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test, vi } from 'vitest';
import { transItemsOf } from '@/core/database';
import { connectShell } from '@/core/desktop/connection';
import { SET_SAVED_PRINTERS, UPDATE_KDS_DESTINATION } from '@/core/store';
import { printReceipt_ethernet } from '@/printing/operations/sender';
import { missedDockets } from '@/printing/operations/waitingDockets';
import { sendLines } from '@/sales/operations/announcements';
import { updateTransactionTable } from '@/sales/operations/tableMoves';
import { syncItemsSupa } from '@/sync/operations/masterData/itemPull';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { withMissedDockets } from '../../rules/progress';
import { startKdsBridge } from '../bridge';
import { kdsCloudRelay } from '../link/cloudRelay';
import { pairScreen, saveScreen } from '../pairing';
import { kdsDispatcher } from './dispatcher';

// The selling side over real sockets, against a screen that shares no code with it.

async function pairedTill(script: Partial<ScreenScript> = {}) {
  const world = await startTestStandins();
  const terminal = await openSignedInTerminal(world);
  const screen = await startScriptedScreen();
  connectShell(terminal.shell.shell);
  setUpCafe(terminal);
  setUpKitchenRouting(terminal);
  onTestFinished(screen.stop);
  onTestFinished(startKdsBridge(terminal));

  const destination = await pairScreen(terminal, screen.address, screen.script.pairCode);
  // The script changes only after the pairing, so that even a screen which is to refuse the till
  // can be paired. Saving comes last, so that the till's connection to the saved screen meets the
  // changed script.
  Object.assign(screen.script, script);
  saveScreen(terminal, destination);
  const status = () => kdsDispatcher(terminal).status(destination.kdsId);
  return { world, terminal, screen, status, outbox: () => terminal.db.query('KdsOutboxV2').all() };
}

test('a ticket goes out whole, and only the answer to its latest revision counts', async () => {
  const { world, terminal, screen, status, outbox } = await pairedTill({ isLate: true });
  await expect.poll(() => status().lan).toBe('connected');
  // The note has spaces around it on purpose: the ticket below is expected to carry it trimmed.
  const rice = { itemId: 'rice', qty: 2, noteRemarks: ' 不要蛋 ', modifiers: ['Spicy'], salesCategoryId: 1 };
  const billId = order(terminal, 7, rice, { itemId: 'tea', qty: 1 });

  await expect
    .poll(() => screen.heard('ticket.upsert')[0])
    .toMatchObject({
      v: 1,
      to: 'dev-scripted',
      from: { deviceId: terminal.store.getState().kds.deviceId, kind: 'pos' },
      outletId: world.demo.outletId,
      queuedMs: expect.any(Number),
      body: {
        rev: 1,
        stations: ['Kitchen'],
        order: { transactionId: billId, label: '7', type: 'takeaway', headCount: 2, operator: 'Cashier' },
        items: [{ name: 'Fried Rice', qty: 2, note: '不要蛋', modifiers: [{ name: 'Spicy' }], kpNo: 1, course: null }],
        flags: { isTest: false, isAddOn: false, rush: false },
        ext: { role: 'prep' },
      },
    });

  // The move comes while the first revision is still unanswered, so the ticket goes to revision 2
  // with an answer to revision 1 outstanding.
  updateTransactionTable(terminal, billId, table(8));
  await expect.poll(() => outbox()[0]?.rev).toBe(2);
  // Answers the older revision. The status is told after it, so once in_progress is in the outbox
  // the answer has arrived too, and a pending count of 1 shows that it did not settle the ticket.
  screen.acknowledgeNext();
  screen.tell('ticket.status', { ticketId: outbox()[0]!.ticketId, status: 'in_progress', at: new Date().toJSON() });
  await expect.poll(() => outbox()[0]?.kdsStatus).toBe('in_progress');
  expect(status().pending).toBe(1);
  // How many answers are still held back is not fixed, so each round gives one more until nothing
  // is pending.
  await expect
    .poll(() => {
      screen.acknowledgeNext();
      return status().pending;
    })
    .toBe(0);
});

test('GrabFood tickets follow the switch for their paper, and an undone submit leaves none', async () => {
  const { terminal, outbox } = await pairedTill();
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  const send = (origin: 'grab' | 'qr') =>
    sendLines(terminal, terminal.db.get('TransactionV2', billId)!, transItemsOf(terminal.db, billId).keys(), origin);
  send('grab');
  // The error comes after the lines were sent but within the same write, so the ticket must be
  // undone together with it.
  const failingWrite = () => {
    send('qr');
    throw new Error('The disk is full');
  };
  expect(() => terminal.db.write(failingWrite)).toThrow();
  // The lengths of the arrays must match too, so the single row of the first order shows that
  // neither 'grab' nor the failed 'qr' left one.
  expect(outbox()).toMatchObject([{ rev: 1 }]);
});

// In the last case the refusal comes under another kdsId. It does not count as the word of the
// paired screen, which is therefore offline and not denied.
test.each<[string, Partial<ScreenScript>, object]>([
  ['refuses', { refusal: 'update_required' }, { lan: 'denied', lanDetail: 'update_required' }],
  ['has forgotten the till', { refusal: 'revoked' }, { lan: 'denied', lanDetail: 'revoked' }],
  ['is another one', { refusal: 'revoked', kdsId: 'dev-other' }, { lan: 'offline' }],
])('a screen that %s', async (_, script, expected) => {
  const { status } = await pairedTill(script);
  await expect.poll(status).toMatchObject(expected);
});

// The last two values are the error that a test ticket gets and whether the till then asks for a
// new pairing. Only the unknown token asks for one.
test.each<[string, Partial<ScreenScript>, string, boolean]>([
  ['cannot prove itself, though the screen could', { isOlder: true }, 'another screen', false],
  ['does not know the token', { token: 'guessed' }, 'revoked', true],
])("a stranger in the screen's place that %s hears nothing", async (_, script, error, mustPair) => {
  const { terminal, screen, status } = await pairedTill();
  const { kdsId } = screen.script;
  // The store must have noted that the screen can prove itself before the stranger takes its
  // place. Without that note, an older stranger would look like a screen that never could, as in
  // the next test.
  await expect.poll(() => terminal.store.getState().kds.destinations[0]?.provesItself).toBe(true);
  const hellos = screen.heard('hello').length;
  Object.assign(screen.script, script, { isEager: true });
  // The till has to connect again after this, and so meets the changed script.
  screen.hangUp();
  await expect.poll(() => status().lan).not.toBe('connected');
  order(terminal, 7, { itemId: 'rice', qty: 2 });
  expect(await kdsDispatcher(terminal).sendTest(kdsId, 'lan')).toEqual({ lan: { ok: false, error } });
  expect(status()).toMatchObject({ mustPair, claimedAt: undefined });
  // The count of hellos is the one from before the swap, so the stranger got neither a greeting
  // nor a ticket.
  expect([screen.heard('hello').length, screen.heard('ticket.upsert')]).toEqual([hellos, []]);
});

test('staff vouch for a screen that is too old to prove itself, before it gets anything', async () => {
  const { terminal, screen, status } = await pairedTill({ isOlder: true });
  await expect.poll(() => status().lan).toBe('connected');
  const { kdsId } = screen.script;
  // Takes back the trust under which the screen was connected above, so the till has to ask staff
  // about it again.
  terminal.store.dispatch(UPDATE_KDS_DESTINATION({ kdsId, changes: { trustedAt: undefined } }));
  await expect.poll(() => status().claimedAt).toEqual(screen.address);
  const hellos = screen.heard('hello').length;
  order(terminal, 7, { itemId: 'rice', qty: 2 });
  // Probes may go on while the claim is open; a hello or a ticket may not.
  await expect.poll(() => screen.heard('probe').length).toBeGreaterThan(2);
  expect([screen.heard('hello').length, screen.heard('ticket.upsert')]).toEqual([hellos, []]);

  kdsDispatcher(terminal).settleClaim(kdsId, true);
  // The ticket ordered while the claim was open has been waiting, and goes out once now.
  await expect.poll(() => screen.heard('ticket.upsert')).toHaveLength(1);
  expect(status().claimedAt).toBeUndefined();
});

test('a screen that takes the connection and says nothing is given up after 8 s, and tried again', async () => {
  const { terminal, screen, status } = await pairedTill();
  await expect.poll(() => status().lan).toBe('connected');
  // Set before the hang-up, so that the next connection is the one that meets the silence.
  screen.script.isSilent = true;
  const probes = screen.heard('probe').length;
  screen.hangUp();
  await expect.poll(() => status().lan).toBe('offline');

  // Only the timeouts are faked; sockets and setImmediate run on. With shouldClearNativeTimers, a
  // timeout that was set before this line can still be cleared.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldClearNativeTimers: true });
  onTestFinished(() => void vi.useRealTimers());
  kdsDispatcher(terminal).nudge();
  // The clock may move only once the new probe has arrived. Moved earlier, the 8 s could pass
  // before there was an attempt to give up. The wait uses setImmediate because a faked setTimeout
  // would not fire by itself.
  while (screen.heard('probe').length === probes) await new Promise(setImmediate);
  vi.advanceTimersByTime(8000);
  expect(status()).toMatchObject({ lan: 'offline', lanDetail: 'no answer' });
  screen.script.isSilent = false;
  // The next attempt waits on a faked timeout, so it has to be fired before the real timers
  // return; left pending, it would not run.
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  await expect.poll(() => status().lan).toBe('connected');
});

test('the relay is joined once however the screens change, and its refusals are told', async () => {
  const { world, terminal } = await pairedTill();
  const relay = kdsCloudRelay(terminal);
  await expect.poll(() => relay.state).toBe('joined');
  expect(world.events('kds:join')).toHaveLength(1);

  // No cause is undone before the next one, so each later refusal has to show over those before
  // it.
  const refusals: [string, () => unknown][] = [
    [
      'kds_not_enabled',
      () => world.update(world.demo, 'companies', { id: world.demo.companyId }, { is_enabled_kds: false }),
    ],
    ['auth_required', () => world.expireTokens()],
    ['kds_unavailable', () => world.setRealtimeFault({ relayOff: true })],
  ];
  for (const [refusal, cause] of refusals) {
    cause();
    // A new connection makes the relay ask to join again, and so meet the new cause.
    terminal.backend.realtimeSocket.disconnect().connect();
    await expect.poll(() => [relay.state, relay.refusal]).toEqual(['refused', refusal]);
  }
});

test('"sold out" outlasts an item pull until the back end has been told', async () => {
  const { world, terminal, screen } = await pairedTill();
  const remote = () => world.rows(world.demo, 'items', { title_name: 'Espresso' })[0]!;
  const isSoldOutHere = () => terminal.db.get('ItemV2', remote().id)?.isSoldOut;
  // Brings the item into the local database first, so that the screen's message finds a row to
  // change.
  await syncItemsSupa(terminal);
  // The fault hits PATCH alone: the till cannot pass the change on, while pulls still work and
  // bring the old value.
  world.addFault({ path: '/rest/v1/items', method: 'PATCH', kind: 'status', status: 503 });
  screen.tell('item.availability', { itemId: remote().id, name: 'Espresso', soldOut: true });
  await expect.poll(isSoldOutHere).toBe(true);
  await syncItemsSupa(terminal);
  expect([isSoldOutHere(), remote().is_sold_out]).toEqual([true, false]);

  world.clearFaults();
  await pushUnsyncedDataSupabase(terminal);
  expect(remote().is_sold_out).toBe(true);
  // Once the back end has been told, its word counts again, and the next pull brings this false to
  // the till.
  world.update(world.demo, 'items', { id: remote().id }, { is_sold_out: false });
  await syncItemsSupa(terminal);
  expect(isSoldOutHere()).toBe(false);
});

test('of a docket that may have come out in the place of a ticket staff are told, and it is not repeated', async () => {
  // The screen holds back its answer, so the ticket is still unconfirmed when the docket is
  // printed in its place.
  const { world, terminal, outbox } = await pairedTill({ isLate: true });
  const [kitchen] = world.savedPrinters('Kitchen');
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen!]));
  await printReceipt_ethernet(kitchen!.address, 'A paper that it confirms', kitchen!.port);
  // The printer confirmed the paper before this and hangs up on the next. Whether that one came
  // out is then unknown, which is not the same as failed.
  await world.switchPrinter('Kitchen', 'hangsUp');
  const billId = order(terminal, 7, { itemId: 'rice', qty: 2 });
  // Gives true although no confirmation came. The row gets its fallbackPrintedAt all the same, and
  // the doubt is kept as a missed docket in the state 'unknown'.
  expect(await kdsDispatcher(terminal).printNow(outbox()[0]!.id)).toBe(true);

  expect(outbox()).toMatchObject([{ fallbackPrintedAt: expect.any(Date) }]);
  expect(missedDockets(terminal.db, billId)).toMatchObject([{ state: 'unknown', lineIds: [expect.any(String)] }]);
  expect(withMissedDockets(kdsDispatcher(terminal).summary(billId), 1)).toMatchObject({ notSent: 1, waiting: 2 });
});
