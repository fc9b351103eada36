/*
 * Plays a random service with two tills and four screens while networks, printers, clocks and
 * devices fail, and then compares what arrived with the bills. A seed stands for one run of 120
 * steps, in which a till may sell, something may break and a screen may bump a ticket. The checks
 * come in two rounds. With the printers back, each dish that is still on a bill must be on a
 * screen or on paper; with the local network mended too, the screens must agree with the bills.
 */
import '@/resources/texts';
import { order, pay, table } from '@tests/support/cafe';
import { KP_LISTS, pass, type SimulatedDevice, simulateKitchen } from '@tests/support/simulatedKitchen';
import { expect, test } from 'vitest';
import type { TransItemV2 } from '@/core/database';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { leaveBill, openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { isLive } from '@/sales/rules/billStatus';
import { liveItemsOf } from '../rules/ticket';
import { kdsStationEngine } from './station/engine';

// KITCHEN_SEEDS=200 plays more; KITCHEN_SEED=17 repeats one.
const { KITCHEN_SEEDS = '6', KITCHEN_SEED } = process.env;
/**
 * A KITCHEN_SEED plays alone, so 17 gives [17]. Otherwise the seeds count up from 1, and the
 * default of 6 gives 1 to 6.
 */
const SEEDS = KITCHEN_SEED ? [Number(KITCHEN_SEED)] : Array.from({ length: Number(KITCHEN_SEEDS) }, (_, n) => n + 1);
const STEPS = 120;
const STATIONS = ['Kitchen', 'Bar'] as const;

test.each(SEEDS)(
  'seed %i: every dish reaches the kitchen, and every void the screens',
  { timeout: 90_000 },
  async (seed) => {
    const kitchen = simulateKitchen(seed);
    const { random, lan, cloud, printers } = kitchen;
    const tills = [await kitchen.addTill(), await kitchen.addTill()];
    const [wok, twin, bar, expo] = [
      await kitchen.addScreen({ logicalNames: ['Kitchen'] }),
      await kitchen.addScreen({ logicalNames: ['Kitchen'] }),
      await kitchen.addScreen({ logicalNames: ['Bar'] }),
      await kitchen.addScreen({ role: 'expo' }),
    ];
    const screens = [wok, twin, bar, expo];
    for (const till of tills) for (const screen of screens) await kitchen.pair(till, screen);
    // The networks turn bad only after the pairing, so that a run starts with all eight pairs of
    // till and screen in place.
    Object.assign(cloud, { maxDelayMs: 4000, lossAndDoubling: 0.3 });
    lan.maxDelayMs = 300;

    // Each dish carries a note of its own, by which it is known on lines, tickets and paper.
    const dishes: { note: string; itemId: keyof typeof KP_LISTS; till: SimulatedDevice }[] = [];
    /** Dishes whose till stopped while they may have been printing. */
    const mayRepeat = new Set<string>();
    // Both tills share this number and it only rises, so a new order or a move gets a table that
    // none had before.
    let nextTable = 1;
    const openBills = ({ terminal }: SimulatedDevice) =>
      terminal.db.query('TransactionV2').where("status == 'Unpaid'").all();

    function sell(till: SimulatedDevice) {
      const { terminal } = till;
      const bills = openBills(till);
      const lines = terminal.db.query('TransItemV2').where("status == 'Unpaid'").all();
      const bill = bills.length > 0 ? random.pick(bills) : undefined;
      const line = lines.length > 0 ? random.pick(lines) : undefined;
      const other = bills.find(({ id }) => id !== bill?.id);
      // 'order' is in the list three times to come up more often. A deed that lacks the line or
      // bill it needs, such as a merge with a single bill open, ends in the last branch and
      // becomes an order as well.
      const deed = random.pick([
        'order',
        'order',
        'order',
        'addOn',
        'void',
        'lower',
        'discount',
        'merge',
        'move',
        'end',
      ]);
      // Touches the discount fields alone; the line keeps its qty and its note.
      const edit = (line: TransItemV2) => ({ ...line, itemDiscFeat: 2, itemDiscParam: 10 });

      if (deed === 'void' && line) deleteTransItem(terminal, line);
      else if (deed === 'lower' && line) updateTransItem(terminal, { ...line, qty: line.qty - 1 });
      else if (deed === 'discount' && line) updateTransItem(terminal, edit(line), 1);
      else if (deed === 'merge' && bill && other) mergeTransactionTable(terminal, [bill.id], other.tableId);
      else if (deed === 'move' && bill) updateTransactionTable(terminal, bill.id, table(nextTable++));
      else if (deed === 'end' && bill) {
        // The bill is opened first because pay is not told which bill it is to settle.
        openTrans(terminal, bill);
        // A bill without unpaid lines is voided, never paid. One that has some is paid with a
        // chance of 0.6.
        if (lines.some(({ transactionId }) => transactionId === bill.id) && random.chance(0.6)) pay(terminal);
        else updateTransactionStatus(terminal, bill.id, 'Voided');
      } else {
        const chosen = Array.from({ length: random.between(1, 3) }, () => {
          // The brackets keep the notes apart when papers are searched as text: "<1>" is not found
          // within "<12>", as a bare 1 would be.
          const dish = { note: `<${dishes.length}>`, itemId: random.pick(['rice', 'tea', 'fish'] as const), till };
          dishes.push(dish);
          return { itemId: dish.itemId, qty: random.between(1, 4), noteRemarks: dish.note };
        });
        order(terminal, deed === 'addOn' && bill ? bill.quarnTableId : nextTable++, ...chosen);
      }
      leaveBill(terminal);
    }

    async function disturb() {
      const [screen, till] = [random.pick(screens), random.pick(tills)];
      // The list holds functions, so only the one picked is called. It is awaited, so a till that
      // restarts is back on before the step goes on.
      await random.pick<() => unknown>([
        () => (screen.isOn ? screen.turnOff() : screen.turnOn()),
        () => (random.chance(0.6) ? lan.cut(screen.ip) : lan.mend(screen.ip)),
        () => random.pick([screen, till]).setInternet(random.chance(0.4)),
        () => printers[random.pick(STATIONS)].turn(random.pick(['on', 'off'])),
        () => Object.assign(random.pick([screen, till]), { clockOffsetMs: random.between(-3_000_000, 600_000) }),
        async () => {
          // Noted before the till stops, since any of its dishes so far may be at the printer at
          // that moment. For these the limit of one docket is not checked later.
          for (const dish of dishes) if (dish.till === till) mayRepeat.add(dish.note);
          await till.turnOff();
          await pass(random.between(0, 30_000));
          await till.turnOn();
        },
      ])();
    }

    function cook(screen: SimulatedDevice) {
      const open = screen.isOn ? screen.tickets().filter(({ status }) => status === 'new') : [];
      if (open.length > 0) kdsStationEngine(screen.terminal).bump(random.pick(open).ticketId, 'one_step');
    }

    for (let step = 0; step < STEPS; step++) {
      if (random.chance(0.7)) sell(random.pick(tills));
      if (random.chance(0.4)) await disturb();
      if (random.chance(0.4)) cook(random.pick(screens));
      // The pauses lie on both sides of the delays set above, 300 ms and 4000 ms, so a deed may
      // come while the messages of the last one are still on their way, or long after.
      await pass(random.pick([0, 50, 400, 3000, 15_000]));
    }

    // The printers come back first: what no screen has by then must be on paper without them.
    for (const name of STATIONS) printers[name].turn('on');
    await pass(180_000);
    // A screen that is off is opened only to look at what it holds.
    for (const screen of screens.filter(({ isOn }) => !isOn)) {
      // Both ways to the screen are cut before it starts. Otherwise it could catch up on tickets
      // first, and would no longer show what it held while it was off.
      screen.setInternet(false);
      lan.cut(screen.ip);
      await screen.turnOn();
    }

    // The bills' side of the comparison, read from the till that took the order. Only live lines
    // count, so a dish that was voided gives 0.
    const unitsOf = ({ note, till }: (typeof dishes)[number]) =>
      till.terminal.db
        .query('TransItemV2')
        .where('noteRemarks == $0', note)
        .all()
        .filter(isLive)
        .reduce((sum, { qty }) => sum + qty, 0);
    const unitsOn = (screen: SimulatedDevice, note: string) =>
      screen
        .tickets()
        .flatMap(({ ticket }) => liveItemsOf(ticket))
        .filter((item) => item.note === note)
        .reduce((sum, { qty }) => sum + qty, 0);
    // A kpNo counts from 1 and the array from 0: kpNo 1 is 'Kitchen' and 2 is 'Bar'.
    const stationsOf = (itemId: keyof typeof KP_LISTS) => KP_LISTS[itemId].map((kpNo) => STATIONS[kpNo - 1]!);
    const screensOf = { Kitchen: [wok, twin], Bar: [bar] };

    for (const dish of dishes) {
      for (const station of stationsOf(dish.itemId)) {
        const isOrder = (text: string) => text.includes(dish.note) && !text.includes('--');
        // Runs of three or more hyphens are taken out first. A ruled line "-----" would otherwise
        // contain "--", and the paper would not count as an order.
        const dockets = kitchen.papers(station).filter((text) => isOrder(text.replaceAll(/-{3,}/g, ''))).length;
        const isShown = screensOf[station].some((screen) => unitsOn(screen, dish.note) > 0);
        const where = `${dish.note} at the ${station}`;
        // One screen of the station or one docket is enough here, since the networks may still be
        // down. A dish with no units left need not be anywhere.
        if (unitsOf(dish) > 0) expect(isShown || dockets > 0, `${where} was neither shown nor printed`).toBe(true);
        if (!mayRepeat.has(dish.note)) expect(dockets, `dockets of ${where}`).toBeLessThanOrEqual(1);
      }
    }

    // With the local network whole again, every screen ends up with what the bills say.
    for (const screen of screens) lan.mend(screen.ip);
    await pass(120_000);
    for (const dish of dishes) {
      // The expo screen must hold every dish, the others only those of their own station.
      for (const screen of [expo, ...stationsOf(dish.itemId).flatMap((station) => screensOf[station])]) {
        // Equality covers voids as well: a dish with 0 units on its bill must have 0 on the
        // screen.
        expect(unitsOn(screen, dish.note), `units of ${dish.note} at ${screen.ip}`).toBe(unitsOf(dish));
      }
    }
    const statusesOf = (screen: SimulatedDevice) =>
      Object.fromEntries(screen.tickets().map(({ ticketId, statusAt }) => [ticketId, statusAt]));
    // These two screens serve the same station and either may have bumped a ticket, so the times
    // of the statuses must have reached the other one too.
    expect(statusesOf(twin)).toEqual(statusesOf(wok));
    expect(tills.flatMap((till) => till.outbox().filter(({ ackedAt }) => !ackedAt))).toEqual([]);
  },
);
