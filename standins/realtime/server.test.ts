/*
 * Checks the realtime server through real socket clients that join the outlets "here" and "there".
 * Most of the checks compare what each terminal has heard, as pairs of event and payload, after
 * the server has taken a known number of events. Silence is proved by a last event that everyone
 * must receive, not by waiting for a time.
 */
import { outletListener, realtimeClient } from '@tests/support/standinClients';
import { startTestStandins } from '@tests/support/terminal';
import type { Socket } from 'socket.io-client';
import { expect, it } from 'vitest';
import { demoId } from '../index';

/**
 * Has to be called before the event can arrive, since one that came earlier is not seen.
 */
const next = (socket: Socket, event: string) => new Promise((resolve) => socket.once(event, resolve));

/**
 * The sender and the neighbour share an outlet and the stranger is in another, so the results come
 * in that order.
 */
async function threeTerminals() {
  const standins = await startTestStandins();
  const sender = await outletListener(standins, 'here');
  const neighbour = await outletListener(standins, 'here');
  const stranger = await outletListener(standins, 'there');
  const terminals = [sender, neighbour, stranger];

  /** What each has heard once the server has taken `sent` events: a last event to all proves that no more will come. */
  async function heardAfter(sent: number) {
    // One event for each terminal is taken off, so that `sent` counts only what the test itself
    // has sent.
    await expect.poll(() => standins.events().length - terminals.length).toBe(sent);
    standins.announce(['here', 'there'], 'last', null);
    await Promise.all(terminals.map(({ socket }) => next(socket, 'last')));
    // Cuts off the "last" event, which is there for the waiting only.
    return terminals.map(({ heard }) => heard.slice(0, -1));
  }
  return { standins, sender: sender.socket, heardAfter };
}

it('refuses a wrong secret', async () => {
  const standins = await startTestStandins();
  expect(standins.realtimeSecret).toMatch(/^[0-9a-f]{63}$/);
  expect(await next(realtimeClient(standins, 'guess'), 'connect_error')).toMatchObject({
    message: 'Authentication error',
  });
});

it.each(['update_transaction', 'update_transaction_item', 'update_data'])(
  'passes %s to the others of the outlet',
  async (event) => {
    const { sender, heardAfter } = await threeTerminals();
    const payload = { transactionId: ['a'], senderId: sender.id };
    sender.emit(event, payload);
    // Only the neighbour has heard it: a notice goes neither back to its sender nor to another
    // outlet.
    expect(await heardAfter(1)).toEqual([[], [[event, payload]], []]);
  },
);

it('opens an envelope for the outlets that it names, and for no other', async () => {
  const { sender, heardAfter } = await threeTerminals();
  sender.emit('event', { event: 'one', outletIds: 'there', data: 1 });
  sender.emit('event', { event: 'both', outletIds: ['here', 'there'], data: 2 });
  sender.emit('event', { event: 'none', outletIds: [], data: 3 });
  sender.emit('event', { event: 'disconnect', outletIds: 'here' });
  sender.emit('event');
  // All five count as taken, though only two are passed on: an empty list, a reserved event name
  // and a missing envelope reach nobody. Unlike a notice, an envelope also comes back to its
  // sender when it names the sender's outlet.
  expect(await heardAfter(5)).toEqual([
    [['both', 2]],
    [['both', 2]],
    [
      ['one', 1],
      ['both', 2],
    ],
  ]);
});

it('takes a terminal out of its old room when it joins another', async () => {
  const { standins, sender, heardAfter } = await threeTerminals();
  sender.emit('join_outlet', { outletId: 'there' });
  sender.emit('update_data', 'moved');
  // The neighbour in the old outlet hears nothing, which shows that the sender left it before the
  // notice went out.
  expect(await heardAfter(2)).toEqual([[], [], [['update_data', 'moved']]]);
  expect(standins.joined('here')).toBe(1);
});

it('drops and delays', async () => {
  const standins = await startTestStandins();
  const { heard } = await outletListener(standins, 'here');
  // A fault counts at the moment of the announcement. "late" therefore keeps its 30 ms although
  // the next round clears the fault, and "prompt" overtakes it.
  for (const [event, fault] of Object.entries({ lost: { drop: true }, late: { delayMs: 30 }, prompt: {} })) {
    standins.setRealtimeFault(fault);
    standins.announce('here', event, null);
  }
  await expect.poll(() => heard.map(([event]) => event)).toEqual(['prompt', 'late']);
});

it('lets clients come back by themselves after a cut and after an outage', async () => {
  const standins = await startTestStandins();
  const { socket } = await outletListener(standins, 'here');
  standins.cutRealtime();
  // Holds without waiting, because the cut empties the rooms before it breaks the connections.
  expect(standins.joined('here')).toBe(0);
  await next(socket, 'connect');

  standins.setNetwork('down');
  // Proves that an attempt to come back has failed before the network is up again.
  await next(socket, 'connect_error');
  standins.setNetwork('up');
  await expect.poll(() => standins.joined('here')).toBe(1);
});

it("announces QR orders, which join the table's open bill", async () => {
  const standins = await startTestStandins();
  const { demo } = standins;
  const { heard } = await outletListener(standins);
  const line = { itemId: demoId('item', 'Nasi Lemak'), quantity: 2, modifiers: ['Add Fried Egg'] };
  const order = { tableId: demoId('table', '5'), lines: [line] };
  // Not announced, so the only notice heard below is that of the second order, which carries the
  // same transaction id.
  const unheard = standins.placeQrOrder(demo, { ...order, announce: false });
  const notice = standins.placeQrOrder(demo, order);

  await expect.poll(() => heard).toEqual([['receive_new_order', notice]]);
  expect(notice).toMatchObject({ transactionId: unheard.transactionId, tableName: '5', outletName: 'Bangsar' });
  const [stored] = standins.rows(demo, 'transaction_items', { id: notice.itemIds[0] });
  // Each dish costs 1290 and its egg 200, so two make 2 × 1490 = 2980.
  expect(stored).toMatchObject({ item_price: 1290, subtotal_amount: 2980, currency: 'MYR', outlet_id: demo.outletId });
  // The taxes are 10% and 6% of 2980: 298, and 178.8 rounded to 179.
  expect(stored?.tax_amount_details?.map((tax) => JSON.parse(tax).amount)).toEqual([298, 179]);
});
