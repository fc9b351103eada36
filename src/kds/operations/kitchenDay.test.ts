/*
 * Plays service between simulated tills, kitchen screens and printers, and checks what staff would
 * see: tickets on the screens, papers, the chip of a table and notices at the till. Most tests
 * start from `oneScreen`, change bills through the sales operations, or write straight to the
 * database to play the part of another terminal, and then let time run with `pass`. Deliveries,
 * acknowledgements and the fallback to paper need that time, so the durations are part of what a
 * test claims.
 */
import '@/resources/texts';
import { order, pay, payPart, table } from '@tests/support/cafe';
import { collectNotices } from '@tests/support/printingCafe';
import { samplePos } from '@tests/support/sampleRecords';
import { pass, type SimulatedDevice, simulateKitchen } from '@tests/support/simulatedKitchen';
import { describe, expect, test } from 'vitest';
import { transItemsOf } from '@/core/database';
import { TcpSocketModule } from '@/core/desktop';
import {
  type KdsDestination,
  REGENERATE_KDS_PAIR_CODE,
  REMOVE_KDS_DESTINATION,
  SET_KDS_DEVICE_MODE,
  SET_SAVED_PRINTERS,
  UPDATE_KDS_DESTINATION,
} from '@/core/store';
import { missedDockets } from '@/printing/operations/waitingDockets';
import { sendLines } from '@/sales/operations/announcements';
import { createTransaction } from '@/sales/operations/billCreation';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { mergedCopyIdOf } from '@/sales/rules/derivedIds';
import { successorIdOf } from '@/sync/rules/strandedLines';
import { KDS_PORT, type KdsIncoming, makeKdsMessage } from '../rules/protocol';
import { kdsDispatcher } from './dispatcher/dispatcher';
import { KdsChannel } from './link/channel';
import { pairScreen } from './pairing';
import { recallableTickets } from './station/boardQueries';
import { kdsStationEngine } from './station/engine';

const RICE = { itemId: 'rice', qty: 5 };
const TEA = { itemId: 'tea', qty: 1 };
const FISH = { itemId: 'fish', qty: 2 };
const HOUR = 3_600_000;

/**
 * The screen takes both stations that the sample dishes use. `changes` go to the pairing, so that
 * a test can narrow or alter the destination.
 */
async function oneScreen(changes?: Partial<KdsDestination>) {
  const kitchen = simulateKitchen();
  const till = await kitchen.addTill();
  const screen = await kitchen.addScreen({ logicalNames: ['Kitchen', 'Bar'] });
  await kitchen.pair(till, screen, changes);
  return { kitchen, till, screen };
}

/**
 * Tests pick lines by their position in this list: first as ordered, then those that a split or a
 * merge has added.
 */
const linesOf = ({ terminal }: SimulatedDevice, billId: string) => transItemsOf(terminal.db, billId).all();
const statusOf = (till: SimulatedDevice, screen: SimulatedDevice) => kdsDispatcher(till.terminal).status(screen.id);
/** What a table's chip shows of the screens. */
const chipOf = ({ terminal }: SimulatedDevice, billId: string) =>
  Object.fromEntries(Object.entries(kdsDispatcher(terminal).summary(billId) ?? {}).filter(([, count]) => count));
/** As if the screen's version had been too old until now. */
const forgetProof = ({ terminal: { store } }: SimulatedDevice, { id: kdsId }: SimulatedDevice) =>
  store.dispatch(UPDATE_KDS_DESTINATION({ kdsId, changes: { provesItself: false } }));
/** Answers every probe, welcomes everybody, and gives the types of what it hears. */
function impersonate(host: string, info: object): string[] {
  // Handed out while still empty; it fills as devices connect, so read it only after time has
  // passed.
  const heard: string[] = [];
  const server = TcpSocketModule.createServer((socket) => {
    const channel = new KdsChannel(socket);
    const answer = ({ type }: KdsIncoming) => {
      heard.push(type);
      // Both replies go out whatever was asked, so a till that went on after the probe would be
      // welcomed, and its next message would show in `heard`.
      for (const reply of ['info', 'welcome']) channel.send(makeKdsMessage(reply, info));
    };
    socket.on('data', (bytes) => channel.receive(bytes, answer));
  });
  server.listen({ host, port: KDS_PORT });
  return heard;
}
const engineOf = ({ terminal }: SimulatedDevice) => kdsStationEngine(terminal);
const shown = (screen: SimulatedDevice) =>
  screen.tickets().map(({ ticket: { order, items, ext } }) => {
    // A line reads like `3 Fried Rice qty` or `1 Tea void`: quantity, name, whether it is voided,
    // and what has changed. With nothing changed it ends in a space, which is trimmed below.
    const lines = items.map(({ qty, name, voided, changed }) => `${qty} ${name}${voided ? ' void' : ''} ${changed}`);
    return `${order.label}${ext.orderVoided ? ' VOID' : ''}: ${lines.map((line) => line.trim()).join(', ')}`;
  });

describe('paper', () => {
  // The two numbers are the papers at Kitchen and at Bar. Rice prints at Kitchen and tea at Bar,
  // so a screen that shows only Kitchen leaves one paper for Bar: 0 and 1.
  test.each<[string, Partial<KdsDestination>, number, number]>([
    ['a station takes the place of its printers', {}, 0, 0],
    ['but only of those that it shows', { logicalNames: ['Kitchen'] }, 0, 1],
    ['not when it also prints', { alsoPrint: true }, 1, 1],
    ['nor when it gets some order types only', { orderTypes: ['qr'] }, 1, 1],
    ['nor as an expo', { role: 'expo' }, 1, 1],
  ])('%s', async (_, changes, inKitchen, atBar) => {
    const { kitchen, till } = await oneScreen(changes);
    order(till.terminal, 1, RICE, TEA);
    // A minute is well past the 20 s after which paper stands in for a screen, so a zero also
    // means that nothing was printed late.
    await pass(60_000);
    expect([kitchen.papers('Kitchen').length, kitchen.papers('Bar').length]).toEqual([inKitchen, atBar]);
  });

  test('a dead screen: after 20 s what the ticket holds by then, and later only what is missing', async () => {
    const { kitchen, till, screen } = await oneScreen();
    await screen.turnOff();
    kitchen.printers.Bar.turn('off');
    const billId = order(till.terminal, 1, RICE, FISH, { itemId: 'rice', qty: 1, noteRemarks: 'mistake' });
    // The third line is the rice with the remark. It goes, and the table changes to 77, before the
    // 20 s are over, so the paper has to show the order as it then stands and not as it was sent.
    deleteTransItem(till.terminal, linesOf(till, billId)[2]!);
    updateTransactionTable(till.terminal, billId, table(77));
    await pass(19_000);
    // Empties the pile at 19 s, so that what is checked next was printed between 19 s and 34 s.
    kitchen.papers('Kitchen').length = 0;

    await pass(15_000);
    expect(kitchen.papers('Kitchen')).toEqual([expect.stringMatching(/77.*Fried Rice.*Fish/s)]);
    expect(kitchen.papers('Kitchen')[0]).not.toContain('mistake');
    // Fish is due at both printers and Bar is off, so the ticket is still pending although Kitchen
    // has its paper.
    expect(statusOf(till, screen)).toMatchObject({ unreachable: true, printFailed: true, pending: 1 });

    kitchen.printers.Bar.turn('on');
    // The restart shows that the till still knows which part is on paper: Kitchen stays at one
    // docket, and Bar gets the one it lacks.
    await till.turnOff();
    await till.turnOn();
    await pass(300_000);
    expect(kitchen.papers('Kitchen')).toHaveLength(1);
    expect(kitchen.papers('Bar')).toEqual([expect.stringContaining('Fish')]);
    expect(statusOf(till, screen)).toMatchObject({ unreachable: false, printFailed: false, printing: false });
  });

  // The last number counts the dockets that staff are told are missing. A void has to reach the
  // kitchen by the way that the order took: the screen shows it without paper, but an order that
  // was printed needs a printer for its change too.
  test.each([
    ['a screen learns of a void without the printer', true, 0],
    ['a kitchen that had the order on paper does not', false, 1],
  ])('%s', async (_, hasScreen, missed) => {
    const { kitchen, till, screen } = await oneScreen();
    if (!hasScreen) await screen.turnOff();
    const billId = order(till.terminal, 1, RICE, FISH);
    // Gives the order time to come out on paper in the second case, before both printers go off.
    await pass(60_000);
    kitchen.printers.Kitchen.turn('off');
    kitchen.printers.Bar.turn('off');
    updateTransItem(till.terminal, { ...linesOf(till, billId)[0]!, qty: 1 });
    await pass(10_000);
    expect(missedDockets(till.terminal.db, billId)).toHaveLength(missed);
  });

  // Three voids of the same tea, each with one way less to reach the kitchen: first a printer
  // takes it, then only the running till is left, and at last neither, when staff have to pass it
  // on themselves.
  test('of a void staff hear at the till only where no printer takes it and the till that ordered is closed', async () => {
    const { kitchen, till, screen } = await oneScreen();
    const other = await kitchen.addTill();
    await kitchen.pair(other, screen);
    const notices = collectNotices();
    const { terminal } = other;
    terminal.db.write((tx) => tx.create('PosDetailsV2', samplePos({ POSID: 'POS1', POSTitle: 'Counter', id_int: 1 })));
    const voidTeaAt = async (tableNumber: number) => {
      const billId = order(terminal, tableNumber, RICE, TEA);
      // As a bill that was pulled: its dishes were sent by the other till.
      const [rice, tea] = linesOf(other, billId);
      terminal.db.write((tx) => {
        tx.update('TransactionV2', billId, { posId: 'POS1' });
        for (const { id } of [rice!, tea!]) tx.update('TransItemV2', id, { kitchenSentAt: null });
        // With the sent marks and the outbox rows gone, nothing at this till says that it sent the
        // dishes itself.
        tx.deleteAll(tx.query('KdsOutboxV2'));
      });
      deleteTransItem(terminal, tea!);
      await pass(10_000);
      // `splice(0)` also empties the list, so each of the three voids is judged by its own
      // notices. Successes do not matter here.
      return notices.splice(0).filter((notice) => !notice.startsWith('success'));
    };
    expect(await voidTeaAt(1)).toEqual([]);
    expect(kitchen.papers('Bar')).toEqual([expect.stringMatching(/VOIDED.*Tea/s)]);
    // From here on no printer can take the void, but the till named on the bill still runs, so
    // staff hear nothing yet.
    terminal.store.dispatch(SET_SAVED_PRINTERS([]));
    expect(await voidTeaAt(2)).toEqual([]);
    await till.turnOff();
    expect(await voidTeaAt(3)).toEqual([
      expect.stringMatching(/^error: Tell the kitchen.* Table 3 · VOIDED · 1 × Tea$/),
    ]);
  });

  // The docket printer is off for the first 150 s while the label printer works. If the label
  // counted as the docket, Kitchen would get no paper later; if the retry repeated everything,
  // there would be two labels.
  test('labels do not pass for the docket of a dead printer, and are not repeated with it', async () => {
    const { kitchen, till, screen } = await oneScreen();
    const labels = kitchen.addLabelPrinter(till);
    await screen.turnOff();
    kitchen.printers.Kitchen.turn('off');
    order(till.terminal, 1, RICE);
    await pass(150_000);
    kitchen.printers.Kitchen.turn('on');
    await pass(150_000);
    expect([kitchen.papers('Kitchen').length, labels.papers.length]).toEqual([1, 1]);
  });

  // A dish needs paper only when none of the screens that show it has the ticket. The second order
  // finds both screens dead, and each of them lacks the ticket, yet one docket is enough.
  test('none for a dead screen whose twin has the ticket, and one for two dead ones', async () => {
    const { kitchen, till, screen } = await oneScreen();
    const twin = await kitchen.addScreen({ logicalNames: ['Kitchen', 'Bar'] });
    await kitchen.pair(till, twin);
    await screen.turnOff();
    order(till.terminal, 1, RICE);
    await pass(60_000);
    expect(statusOf(till, screen)).toMatchObject({ unreachable: true, printing: false });
    await twin.turnOff();
    order(till.terminal, 2, FISH);
    await pass(120_000);
    // One check for both orders: the rice that the twin took was not printed, and the fish was
    // printed once and not once for each dead screen.
    expect(kitchen.papers('Kitchen')).toEqual([expect.stringContaining('Fish')]);
  });

  test.each<[string, (till: SimulatedDevice, screenId: string) => unknown]>([
    ['the screen is removed', ({ terminal }, id) => terminal.store.dispatch(REMOVE_KDS_DESTINATION(id))],
    ['the till becomes a screen', ({ terminal }) => terminal.store.dispatch(SET_KDS_DEVICE_MODE('kds'))],
    ['the switch goes off', ({ terminal: { db } }) => db.write((tx) => tx.deleteAll(tx.query('Company')))],
    ['the clock is set back', (till) => Object.assign(till, { clockOffsetMs: -5 * HOUR })],
  ])('what waits is printed when %s', async (_, happen) => {
    const { kitchen, till, screen } = await oneScreen();
    await screen.turnOff();
    order(till.terminal, 1, RICE);
    await pass(3000);
    // The ticket has waited 3 s of its 20. Each event takes away something that the wait could
    // hang on: the destination, the till's mode, the company record or the clock. A wait measured
    // by a clock that is set back 5 hours would last those hours longer.
    happen(till, screen.id);
    // Together with the 3 s before, this makes 28 s, enough even if the event does not shorten the
    // wait.
    await pass(25_000);
    expect(kitchen.papers('Kitchen')).toHaveLength(1);
  });
});

describe('tickets follow their lines', () => {
  // The dishes are split, moved to another bill and partly voided. The kitchen should see only
  // what concerns it: the new table and the dishes that go, not the discount.
  test('through a discount, a merge and voids, also those made while the till was not looking', async () => {
    const { till, screen } = await oneScreen();
    const target = order(till.terminal, 2, FISH);
    const billId = order(till.terminal, 1, RICE, TEA);
    // The discount is for 2 of the 5 units, which become a line of their own. The ticket still has
    // to add them up, 3 + 2 = 5, and show no change of quantity.
    updateTransItem(till.terminal, { ...linesOf(till, billId)[0]!, itemDiscFeat: 2, itemDiscParam: 50 }, 2);
    mergeTransactionTable(till.terminal, [billId], 'table-2');
    await pass(1000);
    expect(shown(screen)[1]).toBe('2: 5 Fried Rice, 1 Tea');

    // After the merge the target holds the fish, the remaining 3 rice, the tea and the 2
    // discounted rice, in this order.
    const [, , tea, discounted] = linesOf(till, target);
    deleteTransItem(till.terminal, discounted!);
    await pass(1000);
    deleteTransItem(till.terminal, tea!);
    // No time passes between the void of the tea and the switch-off, so the till has to notice
    // after its start that the line no longer matches the ticket.
    await till.turnOff();
    await till.turnOn();
    await pass(5000);
    expect(shown(screen)[1]).toBe('2: 3 Fried Rice qty, 1 Tea void');

    updateTransactionStatus(till.terminal, target, 'Voided');
    await pass(1000);
    // Both tickets are voided, the one of the fish and the one that came with the merge, as both
    // now belong to the target.
    expect(screen.tickets().map(({ ticket }) => ticket.ext.orderVoided)).toEqual([true, true]);
  });

  // 2 of the 5 rice are paid and so stay ordered, while the void takes the other 3 and the tea.
  // The ticket therefore goes down to 2 and is not voided as a whole.
  test('when a guest has paid for some, and the rest of the table is voided', async () => {
    const { till, screen } = await oneScreen();
    const { db } = till.terminal;
    const billId = order(till.terminal, 1, RICE, TEA);
    payPart(till.terminal, [{ ...linesOf(till, billId)[0]!, qty: 2 }]);
    updateTransactionStatus(till.terminal, billId, 'Voided');
    await pass(1000);
    expect(shown(screen)).toEqual(['1: 2 Fried Rice qty, 1 Tea void']);
    // Marks the bill and its remaining lines as synced, which must change nothing for the kitchen:
    // the ticket has to read the same afterwards.
    db.write((tx) => {
      tx.update('TransactionV2', billId, { synced: true });
      for (const { id } of linesOf(till, billId)) tx.update('TransItemV2', id, { synced: true });
    });
    await pass(1000);
    expect(shown(screen)).toEqual(['1: 2 Fried Rice qty, 1 Tea void']);
  });

  // The bill is voided, but the dish was never part of that void. It moves to a successor bill and
  // has to stay on the screen as ordered until it is voided itself.
  test('off a bill that another terminal voided without knowing them', async () => {
    const { till, screen } = await oneScreen();
    const { db } = till.terminal;
    const billId = order(till.terminal, 1, RICE);
    // Writes the status of the bill alone and leaves its line as it was, as when the other
    // terminal did not have the line.
    const closed = db.write((tx) => tx.update('TransactionV2', billId, { status: 'Voided' }));
    await pass(5000);
    const [line] = linesOf(till, billId);
    createTransaction(till.terminal, closed, { id: successorIdOf(billId), isTest: false });
    db.write((tx) => tx.update('TransItemV2', line!.id, { transactionId: successorIdOf(billId) }));
    await pass(1000);
    // The ticket began on a bill that is now voided, so its state has to come from the bill that
    // holds the line now.
    expect(shown(screen)).toEqual(['1: 5 Fried Rice']);
    deleteTransItem(till.terminal, line!);
    await pass(1000);
    expect(shown(screen)).toEqual(['1: 5 Fried Rice void']);
  });

  // The merge reaches this till in two parts. First there are only the transferred originals, and
  // the ticket has to follow the bill's pointer to the target; later the copies are there, and
  // they decide.
  test('through a merge on another terminal, before and after its copies have arrived', async () => {
    const { till, screen } = await oneScreen();
    const { db } = till.terminal;
    const target = order(till.terminal, 2, FISH);
    const billId = order(till.terminal, 1, RICE);
    const [line] = linesOf(till, billId);
    db.write((tx) => {
      tx.update('TransactionV2', billId, { status: 'Transferred', transferredToTransId: target });
      tx.update('TransItemV2', line!.id, { status: 'Transferred' });
    });
    await pass(1000);
    expect(shown(screen)[1]).toBe('2: 5 Fried Rice');
    // The copy's id is derived from that of the original, which is how the ticket's line finds it.
    // It arrives already voided, so the dish has to be struck out although the original only says
    // that it was transferred.
    const copy = { ...line!, id: mergedCopyIdOf(line!.id), transactionId: target, status: 'Voided' } as const;
    db.write((tx) => tx.create('TransItemV2', copy));
    await pass(1000);
    expect(shown(screen)[1]).toBe('2: 5 Fried Rice void');
  });

  // Without the column that names the original, the 2 discounted units could pass for a new dish
  // and the first line for one cut to 3. The ticket still has to show 5, and 3 only once the
  // discounted line is voided.
  test('through a discount on some of their units, given on another terminal', async () => {
    const { till, screen } = await oneScreen();
    const billId = order(till.terminal, 1, RICE);
    updateTransItem(till.terminal, { ...linesOf(till, billId)[0]!, itemDiscFeat: 2, itemDiscParam: 50 }, 2);
    const [, discounted] = linesOf(till, billId);
    // As a pull brings it: no column names the original.
    till.terminal.db.write((tx) => tx.update('TransItemV2', discounted!.id, { kitchenLineId: null }));
    await pass(1000);
    expect(shown(screen)).toEqual(['1: 5 Fried Rice']);
    deleteTransItem(till.terminal, discounted!);
    await pass(1000);
    expect(shown(screen)).toEqual(['1: 3 Fried Rice qty']);
  });

  test('when they are sent afresh', async () => {
    const { till, screen } = await oneScreen();
    const billId = order(till.terminal, 1, RICE);
    updateTransactionTable(till.terminal, billId, table(2));
    await pass(1000);
    const [line] = linesOf(till, billId);
    // The same line is sent again and voided at once. There must be one ticket and not two, with
    // the void on it, under the table that the order moved to.
    sendLines(till.terminal, till.terminal.db.get('TransactionV2', billId)!, [line!.id], 'pos');
    deleteTransItem(till.terminal, line!);
    await pass(1000);
    expect(shown(screen)).toEqual(['2: 5 Fried Rice void']);
  });

  // While the screen is off, one order that it never saw is paid and another that it shows is
  // voided. After three hours only the void still matters to the kitchen.
  test('a screen that was off for hours gets no orders that are dealt with, but the voids of those it has', async () => {
    const { till, screen } = await oneScreen();
    const known = order(till.terminal, 1, RICE);
    await pass(1000);
    await screen.turnOff();
    order(till.terminal, 2, TEA);
    pay(till.terminal);
    updateTransactionStatus(till.terminal, known, 'Voided');
    await pass(30_000);
    // Both clocks move together, so it is the age of the orders that counts and not a difference
    // between the devices.
    till.clockOffsetMs = screen.clockOffsetMs = 3 * HOUR;
    await screen.turnOn();
    await pass(60_000);
    expect(shown(screen)).toEqual(['1 VOID: 5 Fried Rice void']);
    expect(statusOf(till, screen).pending).toBe(0);

    const dispatcher = kdsDispatcher(till.terminal);
    // That nothing is pending does not mean that everything was delivered: the tea is still listed
    // as undelivered, and staff can send it by hand, which brings the second ticket.
    dispatcher.retryNow(dispatcher.undelivered()[0]!.id);
    await pass(1000);
    expect(shown(screen)).toHaveLength(2);
  });
});

describe('what comes back', () => {
  async function withExpoAndPickup() {
    const { kitchen, till, screen } = await oneScreen();
    const [expo, pickup] = [await kitchen.addScreen({ role: 'expo' }), await kitchen.addScreen({ role: 'pickup' })];
    for (const other of [expo, pickup]) await kitchen.pair(till, other);
    // Looks the ticket up at each call, so it gives the newest one even after an add-on has come
    // in.
    const lastOn = (device: SimulatedDevice) => device.tickets().at(-1)!;
    // Collecting starts only after all screens are paired, so a test does not see notices from the
    // pairing.
    return { kitchen, till, screen, expo, pickup, lastOn, notices: collectNotices() };
  }

  // The chip counts units and not lines: 5 rice and 1 tea make 6, and the 2 fish of the add-on
  // bring it to 8.
  test('the chip follows the ticket, and the till rings once for each round', async () => {
    const { till, screen } = await oneScreen();
    const notices = collectNotices();
    const billId = order(till.terminal, 1, RICE, TEA);
    const stage = () => chipOf(till, billId);
    expect(stage()).toEqual({ notSent: 6 });
    await pass(100);
    expect(stage()).toEqual({ waiting: 6 });
    const { ticketId, ticket } = screen.tickets()[0]!;
    engineOf(screen).toggleLine(ticketId, ticket.items[0]!.lineId);
    await pass(100);
    // The finished rice line moves its 5 units to ready, and the tea counts as cooking, since work
    // on the ticket has begun.
    expect(stage()).toEqual({ cooking: 1, ready: 5 });
    // Finished, taken back and finished again, with no time in between and an add-on right after
    // it. The till must not ring here, because the add-on keeps the round open.
    for (const step of ['bump', 'restore', 'bump'] as const) engineOf(screen)[step](ticketId, 'one_step');
    order(till.terminal, 1, FISH);
    await pass(100);
    expect(screen.tickets()[1]!.ticket.flags.isAddOn).toBe(true);
    expect(notices).toEqual([]);
    engineOf(screen).bump(screen.tickets()[1]!.ticketId, 'one_step');
    await pass(100);
    // Serving a ticket that was ready already neither takes its dishes off the chip nor rings a
    // second time.
    engineOf(screen).serve(ticketId);
    await pass(100);
    expect([stage(), notices]).toEqual([{ ready: 8 }, ['success: 1 is ready']]);
  });

  test('the chip counts a dish once, on however many screens, and goes with it to the bill of a merge', async () => {
    const { kitchen, till, screen } = await oneScreen();
    await kitchen.pair(till, await kitchen.addScreen({ logicalNames: ['Kitchen', 'Bar'] }));
    const target = order(till.terminal, 2, FISH);
    await pass(100);
    engineOf(screen).bump(screen.tickets()[0]!.ticketId, 'one_step');
    await pass(1000);
    // Two screens have a ticket with the same 2 fish, and only one of them finished it. The chip
    // says 2 and not 4, and none is left as waiting.
    expect(chipOf(till, target)).toEqual({ ready: 2 });

    const merged = order(till.terminal, 1, TEA);
    await pass(100);
    mergeTransactionTable(till.terminal, [merged], 'table-2');
    await pass(1000);
    // The tea now counts for the target, next to the 2 fish that are ready. The merged bill has
    // nothing left to show, hence the empty object.
    expect([chipOf(till, target), chipOf(till, merged)]).toEqual([{ waiting: 1, ready: 2 }, {}]);
  });

  // With an expo in the house, the kitchen's bump makes the order ready for the expo only. The
  // till rings and the pickup screen shows it once the expo has served it.
  test('expo and pickup that were off learn what was finished, and an add-on waits for its own release', async () => {
    const { till, screen, expo, pickup, lastOn, notices } = await withExpoAndPickup();
    order(till.terminal, 1, RICE, { itemId: 'beer', qty: 1 });
    await pass(100);
    await expo.turnOff();
    await pickup.turnOff();
    engineOf(screen).bump(lastOn(screen).ticketId, 'one_step');
    await pass(10_000);
    await expo.turnOn();
    await pass(5000);
    expect(lastOn(expo)).toMatchObject({ remoteReady: true, ticket: { stations: ['EXPO'], items: { length: 2 } } });
    // The kitchen has finished, but the expo has not released the order, so the till keeps quiet.
    expect(notices).toEqual([]);

    engineOf(expo).serve(lastOn(expo).ticketId);
    await pass(10_000);
    await pickup.turnOn();
    order(till.terminal, 1, TEA);
    await pass(5000);
    // The first order was released while the pickup screen was off and is caught up on. The add-on
    // belongs to the same table but has its own ticket, which must not inherit that release.
    expect(pickup.tickets().map(({ remoteReady }) => remoteReady)).toEqual([true, false]);
    expect(notices).toHaveLength(1);
  });

  // Serving is also how an expo clears a voided ticket from its board. Nothing is there to
  // collect, so neither the pickup screen nor the till may call it ready.
  test('a voided order that the expo dismisses is not announced', async () => {
    const { till, expo, pickup, lastOn, notices } = await withExpoAndPickup();
    updateTransactionStatus(till.terminal, order(till.terminal, 1, RICE), 'Voided');
    await pass(1000);
    engineOf(expo).serve(lastOn(expo).ticketId);
    await pass(1000);
    expect([lastOn(pickup).remoteReady, notices]).toEqual([false, []]);
  });

  test('a screen whose clock runs ahead does not silence its twin', async () => {
    const { kitchen, till, screen } = await oneScreen();
    const twin = await kitchen.addScreen({ logicalNames: ['Bar', 'Kitchen'], bumpMode: 'two_step' });
    await kitchen.pair(till, twin);
    twin.clockOffsetMs = HOUR;
    order(till.terminal, 1, RICE);
    await pass(100);
    const { ticketId } = screen.tickets()[0]!;
    // In two steps the first bump only starts the ticket. The twin stamps it with a clock that is
    // an hour ahead.
    engineOf(twin).bump(ticketId, 'two_step');
    await pass(100);
    expect(screen.tickets()[0]!.status).toBe('in_progress');
    // By the clocks alone this bump is an hour older than the twin's. It was made later, though,
    // so it has to win on both screens and at the till.
    engineOf(screen).bump(ticketId, 'one_step');
    await pass(100);
    // The three values are the twin's own ticket and the till's two outbox rows, one for each
    // screen.
    expect([twin.tickets()[0]!.status, ...till.outbox().map(({ kdsStatus }) => kdsStatus)]).toEqual(
      Array(3).fill('ready'),
    );
  });

  test('"sold out" reaches the till and its other screens, with one banner for both paths', async () => {
    const { till, screen, expo, notices } = await withExpoAndPickup();
    engineOf(screen).setSoldOut('rice', 'Fried Rice', true);
    await pass(1000);
    expect([till, screen, expo].map(({ terminal }) => terminal.db.get('ItemV2', 'rice')?.isSoldOut)).toEqual([
      true,
      true,
      true,
    ]);
    // The news can come over the local network and over the cloud, but staff should read it once.
    expect(notices).toEqual(['warn: Fried Rice is sold out (kitchen).']);
  });

  test('a dish that another screen has put back is not sold out again when the internet returns', async () => {
    const { till, screen, expo } = await withExpoAndPickup();
    engineOf(screen).setSoldOut('rice', 'Fried Rice', true);
    await pass(1000);
    engineOf(expo).setSoldOut('rice', 'Fried Rice', false);
    await pass(1000);
    // All three devices have to hold the later word. A `true` left on one of them would mark the
    // dish as sold out again once it is sent.
    const unsent = [till, screen, expo].map(({ terminal }) => terminal.db.get('SoldOutMark', 'rice')?.soldOut);
    expect(unsent).toEqual([false, false, false]);
  });

  test('an order that one expo has served can be recalled on the other', async () => {
    const { kitchen, till, expo, lastOn } = await withExpoAndPickup();
    const twin = await kitchen.addScreen({ role: 'expo' });
    await kitchen.pair(till, twin);
    order(till.terminal, 1, RICE);
    await pass(100);
    engineOf(expo).serve(lastOn(expo).ticketId);
    await pass(100);
    // The twin did not serve the ticket itself, so it can offer the recall only if it has learnt
    // of the serving from the other expo.
    expect(recallableTickets(twin.terminal.db).keys()).toEqual([lastOn(expo).ticketId]);
  });
});

describe('the paths', () => {
  test('the relay carries orders while the local network is cut, and a test tells which path works', async () => {
    const { kitchen, till, screen } = await oneScreen();
    kitchen.lan.cut(screen.ip);
    await pass(70_000);
    order(till.terminal, 1, RICE);
    // Not awaited yet, because its answers and timeouts come only while `pass` lets time run.
    const testing = kdsDispatcher(till.terminal).sendTest(screen.id, 'auto', true);
    await pass(10_000);
    expect(till.outbox()).toMatchObject([{ ackedVia: 'cloud' }]);
    expect(statusOf(till, screen).cloudOnly).toBe(true);
    // The local path times out, but the copy over the cloud is acknowledged and also brings the
    // status, so one working path is enough for it.
    expect(await testing).toMatchObject({ lan: { error: 'timeout' }, cloud: { ok: true }, status: { ok: true } });

    screen.setInternet(false);
    await pass(10);
    // Can be awaited directly: the relay does not see the screen, so nothing is sent, and the wait
    // for the status ends at once instead of running into its timeout.
    expect(await kdsDispatcher(till.terminal).sendTest(screen.id, 'cloud', true)).toEqual({
      cloud: { ok: false, error: 'screen_not_in_cloud' },
      status: { ok: false, error: 'not_delivered' },
    });
  });

  // The till knows each screen by its id, so a known address that answers with the other id must
  // not be accepted. With internet the screens report their new addresses within 10 s; without it
  // the till has to search, which takes longer.
  test.each([
    ['by what they tell the relay', true, 10_000],
    ['by the search', false, 140_000],
  ])('two screens that swap addresses are found again %s', async (_, hasInternet, withinMs) => {
    const { kitchen, till, screen } = await oneScreen();
    const other = await kitchen.addScreen({ role: 'expo' });
    await kitchen.pair(till, other);
    till.setInternet(hasInternet);
    for (const device of [screen, other]) await device.turnOff();
    // The addresses change while both screens are off, so that two devices never share one.
    [screen.ip, other.ip] = [other.ip, screen.ip];
    for (const device of [screen, other]) await device.turnOn();
    await pass(withinMs);
    expect([screen, other].map((device) => statusOf(till, device).lan)).toEqual(['connected', 'connected']);
  });

  // Knowing the id of a screen is not enough to get its orders. The first device sends a proof
  // that does not hold, and the till ignores it. The second sends none, which an old screen would
  // do too, so its address is shown to staff as a claim but not used.
  test.each<[string, object, boolean]>([
    ['says that it can prove itself', { nonce: '1', proof: '1' }, false],
    ['says that it is too old to', {}, true],
  ])("a device that answers with an absent screen's id and %s gets no orders", async (_, claim, isAsked) => {
    const { kitchen, till, screen } = await oneScreen();
    const [ip, impostorIp] = [screen.ip, '127.9.9.66'];
    if (isAsked) forgetProof(till, screen);
    await screen.turnOff();
    const heard = impersonate(impostorIp, { kdsId: screen.id, ...claim });
    await pass(180_000);
    order(till.terminal, 1, RICE);
    await pass(25_000);
    // Only probes were heard, so no order left for that device, and the dish came out on paper
    // instead.
    expect([new Set(heard), kitchen.papers('Kitchen').length]).toEqual([new Set(['probe']), 1]);
    expect(till.terminal.store.getState().kds.destinations[0]?.ip).toBe(ip);
    expect(statusOf(till, screen).claimedAt?.ip).toBe(isAsked ? impostorIp : undefined);

    // When the real screen is back, the till connects to it at the address that it had kept, and
    // the claim goes away.
    await screen.turnOn();
    await pass(10_000);
    expect(statusOf(till, screen)).toMatchObject({ lan: 'connected', claimedAt: undefined });
  });

  // The device keeps running and has its internet, but it no longer shows tickets, so its presence
  // alone must not count as a path.
  test('a screen that has become a till again is not taken for one that the cloud reaches', async () => {
    const { till, screen } = await oneScreen();
    screen.terminal.store.dispatch(SET_KDS_DEVICE_MODE('pos'));
    await pass(5000);
    expect(statusOf(till, screen)).toMatchObject({ cloud: false, cloudOnly: false });
  });

  test('a second pairing that is left after the code does not cost the first its link', async () => {
    const { till, screen } = await oneScreen();
    // Left unawaited: it gets as far as the right code and is never completed.
    void pairScreen(till.terminal, { ip: screen.ip, port: KDS_PORT }, screen.terminal.store.getState().kds.pairCode);
    await pass(1000);
    // The restart forces a new connection, and there it would show if the unfinished pairing had
    // replaced the first one.
    await screen.turnOff();
    await screen.turnOn();
    await pass(10_000);
    expect(statusOf(till, screen).lan).toBe('connected');
  });

  test('a new code shuts the till out until it pairs again', async () => {
    const { kitchen, till, screen } = await oneScreen();
    screen.terminal.store.dispatch(REGENERATE_KDS_PAIR_CODE());
    await pass(5000);
    order(till.terminal, 1, RICE);
    await pass(5000);
    // The till has to see that it must pair again, and may not fall back on the cloud as a way
    // round the new code.
    expect([statusOf(till, screen), shown(screen)]).toMatchObject([{ mustPair: true, cloudOnly: false }, []]);
    await kitchen.pair(till, screen);
    // The order made while the till was shut out arrives after the pairing, without being sent
    // again by hand.
    expect(shown(screen)).toHaveLength(1);
  });
});
