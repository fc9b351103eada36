/*
 * Two tills change the same bill before either has heard of the other, then upload and settle, and
 * the tests compare the back end's rows, the tills' own rows and the notices to staff. The first
 * group repeats its cases with either till ahead, both one after the other and with one upload
 * overtaking the other. Later tests fix a single order, and some hold, drop or leave unanswered a
 * request of the simulated back end to hit a certain moment. What a test does between two calls of
 * settle is unknown to the other till, so moving such a call changes what is tested.
 */
import { CAKE_STOCK, CARD, CASH, openTestTill, order, pay, payPart, TAXED, table } from '@tests/support/cafe';
import { followBanners } from '@tests/support/printingCafe';
import {
  BILLS_PATH,
  cross,
  LINES_PATH,
  openCafeTerminal,
  PATIENT,
  pull,
  push,
  withSharedBill,
} from '@tests/support/twoTerminals';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { cancelSplit, followBill } from '@/afterSale/operations/split';
import { type TransItemV2, transItemsOf } from '@/core/database';
import { DAY_MS } from '@/core/durations';
import { formatMoney } from '@/core/money';
import { type Notice, onNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { updateTransactionPayment, updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { openBillsOnTable, unpaidLinesOf, updateBill } from '@/sales/operations/bills';
import { openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateLine, updateTransItem } from '@/sales/operations/orderLines';
import { isDueAgainWithout, leftToPay } from '@/sales/operations/paidParts';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { mergedCopyIdOf } from '@/sales/rules/derivedIds';
import { syncTransactionsSupa_byId } from './billPull';
import { hasUnsentSales, pushUnsyncedTransactions } from './billUpload';

// Two terminals do different things to one bill, neither knowing of the other.

const TEA = { itemId: 'tea', qty: 1 };
const BEER = { itemId: 'beer', qty: 1 };
/**
 * The default amount is the rice of 10.00 that table 1 starts with.
 */
const noteOf = (posId: string, method: string, amount = 1000) =>
  `Second payment on ${posId}: ${method} ${formatMoney(amount)}`;

/** Table 1 has a rice of 10.00, tables 2 and 3 a tea each. */
async function setUp() {
  const setting = await withSharedBill();
  const { a, b, billId, remoteBills, remoteLines } = setting;
  const banners: Notice[] = [];
  // Notices of all terminals end up in this one list, so its length also shows when a till speaks
  // that should stay quiet. Subscribing gives back the function that ends it, which runs after the
  // test.
  onTestFinished(onNotice((notice) => banners.push(notice)));

  /** Lets both learn everything, and checks that they then hold what the back end holds. */
  async function settle() {
    // Two rounds have to do. In the second, each till pulls what the other made of its first
    // upload. If the last push still changed something, the first till would not have it, and the
    // comparison below would fail.
    for (const terminal of [a, b, a, b]) {
      await pull(terminal);
      await push(terminal);
    }
    const bills = remoteBills().map((row) => [
      row.transaction_id,
      row.status,
      row.totalPayAmt,
      row.transaction_remarks,
    ]);
    const lines = remoteLines().map((row) => [row.id, row.status, row.transaction_id, row.quantity]);
    for (const terminal of [a, b]) {
      const [ownBills, ownLines] = [terminal.db.query('TransactionV2').all(), terminal.db.query('TransItemV2').all()];
      expect(hasUnsentSales(terminal)).toBe(false);
      // A bill without a remark may hold an empty text here and null on the back end, which count
      // as the same. Sorting both sides keeps the order of rows out of it.
      expect(
        ownBills.map((one) => [one.id, one.status, one.totalPayAmt, one.transactionRemark || null]).sort(),
      ).toEqual(bills.sort());
      expect(ownLines.map((one) => [one.id, one.status, one.transactionId, one.qty]).sort()).toEqual(lines.sort());
    }
    // Orders on other tables leave those open. Payments in the tests name no bill, so table 1 is
    // opened again on both tills as long as there is something to pay.
    if (row().status === 'Unpaid') for (const terminal of [a, b]) openTrans(terminal, table(1));
  }
  const row = () => remoteBills().find(({ transaction_id }) => transaction_id === billId)!;

  /** What the back end's open bills ask for, as "table: units item". */
  const toPay = () =>
    remoteBills()
      .filter(({ status }) => status === 'Unpaid')
      .flatMap(({ transaction_id, table_number }) =>
        remoteLines()
          .filter((line) => line.transaction_id === transaction_id && line.status === 'Unpaid')
          .map((line) => `${table_number}: ${line.quantity} ${line.item_id}`),
      )
      .sort();

  for (const number of [2, 3]) order(a, number, TEA);
  await settle();
  const linesOn = ({ db }: Terminal) => unpaidLinesOf(db, billId).all();
  return { ...setting, banners, settle, row, toPay, linesOn };
}
const TEAS = ['2: 1 tea', '3: 1 tea'];

/** How many lines each till still asks for. */
const leftOn = (a: Terminal, b: Terminal, billId: string) =>
  [a, b].map(({ db }) => leftToPay(db, db.get('TransactionV2', billId)!).length);

describe.each([
  ['A uploads first', 'a', false],
  ['B uploads first', 'b', false],
  ['A overtakes B', 'a', true],
  ['B overtakes A', 'b', true],
] as const)('when %s', (_, first, isCrossed) => {
  async function setUpRace() {
    const setting = await setUp();
    const [early, late] = first === 'a' ? [setting.a, setting.b] : [setting.b, setting.a];
    async function upload() {
      // The early till is the one whose change counts as first. In "A overtakes B" that is A, so B
      // is passed as the one that is overtaken on its way.
      if (isCrossed) return cross(setting.world, late, early, LINES_PATH);
      await push(early);
      await push(late);
    }
    return { ...setting, early, late, upload };
  }

  it('a payment holds against a void, with its lines and its stock', async () => {
    const { a, b, billId, upload, settle, row, remoteLines, banners } = await setUpRace();
    order(a, 1, { itemId: 'cake', qty: 1 });
    await settle();
    const { receiptNo } = pay(a);
    updateTransactionStatus(b, billId, 'Voided');
    await upload();
    await settle();
    expect(row()).toMatchObject({ status: 'Paid', totalPayAmt: 2200, quarnSubFuncId: [CASH.quarnSubFuncId] });
    const ofBill = remoteLines().filter((line) => line.transaction_id === billId && line.status !== 'Transferred');
    expect(ofBill).toMatchObject([{ status: 'Paid' }, { status: 'Paid' }]);
    expect(banners).toMatchObject([
      { title: expect.stringContaining('void was undone'), description: expect.stringContaining(receiptNo) },
    ]);
    // Each till keeps a stock count of its own, so the sum tells how many cakes are gone. The
    // order took one, and whatever the void put back has to be taken off again.
    const sold = [a, b].map(({ db }) => CAKE_STOCK - db.get('ItemStockV2', 'cake-stock')!.stock_qty);
    expect(sold[0]! + sold[1]!).toBe(1);
  });

  it('a payment holds against the void of one line', async () => {
    const { a, b, upload, settle, row, linesOn, remoteLines } = await setUpRace();
    pay(a);
    deleteTransItem(b, linesOn(b)[0]!);
    await upload();
    await settle();
    expect(remoteLines()[0]).toMatchObject({ item_id: 'rice', status: 'Paid' });
    expect(row().transaction_remarks).toBe('More paid than ordered: 1 × Fried Rice ($10.00)');
  });

  it('a payment holds against a merge, also one that was merged on', async () => {
    const { a, b, billId, upload, settle, row, toPay, banners } = await setUpRace();
    pay(a);
    mergeTransactionTable(b, [billId], 'table-2');
    // The bill of table 2 now holds the rice as well, so this moves it a second time. The payment
    // has to pull it off table 3 and leave the two teas there.
    mergeTransactionTable(b, [openTrans(b, table(2)).billId], 'table-3');
    await upload();
    expect(toPay()).toEqual(['3: 1 tea', '3: 1 tea']);
    await settle();
    expect(row()).toMatchObject({ status: 'Paid', totalPayAmt: 1000, transferredToTransId: null });
    expect(banners).toEqual([]);
  });

  it('a payment holds against a split, whose part stays in the books', async () => {
    const { a, b, upload, settle, row, linesOn, remoteBills, toPay, banners } = await setUpRace();
    pay(a);
    updateTransItem(b, { ...linesOn(b)[0]!, noteRemarks: 'Mild' });
    // The part has taken real money, so it stays a paid bill and is listed on the one it was split
    // from, although the payment as a whole is what closes that.
    const part = payPart(b, linesOn(b), CARD);
    await upload();
    await settle();
    expect(row()).toMatchObject({ status: 'Paid', totalPayAmt: 1000, paidSplitTransIds: [part.id] });
    expect(remoteBills().at(-1)).toMatchObject({ transaction_id: part.id, status: 'Paid' });
    expect([toPay(), banners.length]).toEqual([TEAS, 1]);
  });

  it('the first of two payments holds, and the remark names the other', async () => {
    const { a, b, late, upload, settle, row, banners } = await setUpRace();
    // The drawer of the till whose payment comes second is watched: finding that out books nothing
    // by itself, so the sale remains its one entry.
    openTestTill(late);
    pay(a, CASH, 5000);
    pay(b, CARD);
    await upload();
    await settle();
    expect(row()).toMatchObject(
      first === 'a'
        ? { quarnSubFuncId: [CASH.quarnSubFuncId], transaction_remarks: noteOf('POS2', 'Card') }
        : { quarnSubFuncId: [CARD.quarnSubFuncId], transaction_remarks: noteOf('POS1', 'Cash') },
    );
    expect(banners).toMatchObject([{ title: expect.stringContaining(formatMoney(1000)) }]);
    expect(late.db.query('TillEntryV2').all()).toMatchObject([{ entryType: 'sale' }]);
  });

  it('two parts that pay one dish are pointed out, and parts that share a dish are not', async () => {
    const { a, b, upload, settle, row, linesOn, banners } = await setUpRace();
    order(a, 1, { ...BEER, qty: 2 });
    await settle();
    const [rice, beer] = linesOn(a);
    // Both parts hold the rice and one of two beers. Two beers paid of two ordered are right,
    // while two rices paid of one leave 10.00 to return.
    for (const terminal of [a, b]) payPart(terminal, [rice!, { ...beer!, qty: 1 }]);
    await upload();
    await settle();
    for (const terminal of [a, b]) followBill(terminal, rice!.transactionId);
    await settle();
    expect(row().status).toBe('Split');
    expect(new Set(banners.map(({ title }) => title))).toEqual(
      new Set([expect.stringMatching(/^1 × Fried Rice \(\$10\.00\): give the money back/)]),
    );
  });

  it.each<[string, (bar: Terminal, front: Terminal, setting: Awaited<ReturnType<typeof setUp>>) => unknown]>([
    [
      'the front till takes off what the second guest has just paid at the bar',
      async (bar, front, { billId, settle, linesOn }) => {
        payPart(bar, linesOn(bar).slice(0, 1));
        await settle();
        payPart(bar, linesOn(bar).slice(1));
        updateTransactionStatus(front, billId, 'Voided');
      },
    ],
    [
      'each till takes a part of what was ordered in two rounds',
      (bar, front, { linesOn }) => {
        payPart(bar, linesOn(bar).slice(0, 1));
        payPart(front, linesOn(front).slice(1));
      },
    ],
    [
      'both tills take a part of the same round',
      (bar, front, { linesOn }) => {
        // Both tills pick the same line, but the table has two like rices. Two were paid and two
        // were ordered, so units have to be counted over like lines and not line by line.
        for (const till of [bar, front]) payPart(till, linesOn(till).slice(0, 1));
      },
    ],
  ])('nobody is told of two payments when %s', async (name, serve) => {
    const setting = await setUpRace();
    const { a, b, upload, settle, banners, toPay } = setting;
    order(a, 1, { itemId: 'rice', qty: 1 });
    await settle();
    await serve(a, b, setting);
    await upload();
    await settle();
    const told = banners.map(({ title }) => title).join(' ');
    // Where the table was voided, staff must hear that the payment stands, perhaps after a word on
    // the first rice. In the other two cases the pattern accepts no notice at all.
    expect(told).toMatch(name.includes('takes off') ? /^(1 × Fried Rice \(\$10\.00\): .* )?The payment stands/ : /^$/);
    expect(leftOn(a, b, setting.billId)).toEqual([0, 0]);
    expect(toPay().slice(-2)).toEqual(TEAS);
  });

  it('a dish that both tills took a part for is named at once, once, with what that part has cost', async () => {
    const { a, b, upload, settle, linesOn, banners, row } = await setUpRace();
    order(a, 1, BEER, { itemId: 'cake', qty: 1, salesCategoryId: TAXED });
    await settle();
    const cakeOn = (till: Terminal) => linesOn(till).filter(({ itemId }) => itemId === 'cake');
    const parts = [a, b].map((till) => payPart(till, cakeOn(till)));
    await upload();
    // One pull each has to be enough for the notice, while the rice and the beer are still to pay
    // and the bill is open. Waiting for the bill to close would be too late for the guests.
    for (const till of [a, b]) await pull(till);
    const told = banners.filter(({ title }) => title.includes('more was paid than served'));
    // The amount is the total of the part, since a taxed cake need not cost the guest its list
    // price.
    const amount = formatMoney(parts[0]!.grandTotal);
    expect(told).toMatchObject([{ title: expect.stringContaining(`1 × Cake (${amount})`) }]);
    expect(parts.some(({ receiptNo }) => told[0]?.description?.includes(receiptNo!))).toBe(true);
    expect(row().status).toBe('Unpaid');
    await settle();
    expect(banners).toHaveLength(1);
    // So staff need not fear to refund one of them.
    for (const till of [a, b]) expect(parts.map(({ id }) => isDueAgainWithout(till.db, id))).toEqual([false, false]);
  });

  it('two parts for the same dishes are pointed out also where others like them had been voided', async () => {
    const { a, b, upload, settle, linesOn, banners } = await setUpRace();
    for (const qty of [3, 2, 1]) order(a, 1, { ...BEER, qty });
    // This voids the 3 beers and leaves lines of 2 and 1. The parts pay 6 in all, as many as were
    // ever ordered, so the surplus of 3 would go unnoticed if voided units still counted.
    deleteTransItem(a, linesOn(a)[1]!);
    await settle();
    for (const till of [a, b]) payPart(till, linesOn(till).slice(1));
    await upload();
    await settle();
    expect(banners).toMatchObject([{ title: expect.stringMatching(/2 × Beer .*1 × Beer|1 × Beer .*2 × Beer/) }]);
  });

  it.each([
    ['as a whole', (terminal: Terminal) => pay(terminal)],
    ['in a part', (terminal: Terminal, lines: TransItemV2[]) => payPart(terminal, lines.slice(0, 1))],
  ])('a dish that was paid %s, and again where a merge took it, is pointed out', async (_how, take) => {
    const { a, b, billId, upload, settle, linesOn, banners } = await setUpRace();
    order(a, 1, BEER);
    await settle();
    take(a, linesOn(a));
    mergeTransactionTable(b, [billId], 'table-2');
    openTrans(b, table(2));
    pay(b);
    await upload();
    await settle();
    const told = banners.map(({ title }) => title).join('\n');
    expect(told).toMatch(/1 × Fried Rice \(\$10\.00\).*: give the money back if more was paid than served$/m);
  });

  it("any property that one till has changed outlasts the other's change of another one", async () => {
    const { a, b, billId, upload, settle, linesOn, row, remoteLines } = await setUpRace();
    // This copy is taken before either change, and the second till later saves the whole of it
    // with a new note. The old category name in it equals what that till knows, so it is no change
    // and must not overwrite "Delivery".
    const [line] = linesOn(a);
    a.db.write((tx) => {
      updateBill(tx, billId, { tableUserName: 'Ben' });
      updateLine(tx, line!.id, { salesCategoryName: 'Delivery' });
    });
    b.db.write((tx) => updateBill(tx, billId, { headCount: 7 }));
    updateTransItem(b, { ...line!, noteRemarks: 'No nuts' });
    await upload();
    await settle();
    expect([row(), remoteLines()[0]]).toMatchObject([
      { tablePosName: 'Ben', pax: 7 },
      { salesCategoryName: 'Delivery', remarks: 'No nuts' },
    ]);
  });

  it.each([false, true])(
    'what only the second payment covered stays paid, and the rest is given back (the first had a newer beer: %s)',
    async (hasOther) => {
      const { early, late, upload, settle, row, toPay, remoteBills, remoteLines } = await setUpRace();
      const anHourAgo = () => new Date(Date.now() - 3_600_000);
      // The clock is set back for this order alone, which makes this beer older than the one the
      // other till may add. Being older must not make it pass for a beer that the first payment
      // covered.
      order({ ...late, now: anHourAgo }, 1, BEER);
      const [{ id: beerId } = { id: '' }] = late.db.query('TransItemV2').where("itemId == 'beer'").all();
      if (hasOther) order(early, 1, BEER);
      for (const terminal of [early, late]) pay(terminal);
      await upload();
      await settle();
      expect(row()).toMatchObject({
        totalPayAmt: hasOther ? 1550 : 1000,
        transaction_remarks: expect.stringContaining('Cash $10.00'),
      });
      const beer = remoteLines().find(({ id }) => id === beerId);
      const itsBill = remoteBills().find(({ transaction_id }) => transaction_id === beer?.transaction_id);
      // The missed beer keeps its payment on a separate bill of 5.50 without guests, and the rice
      // of 10.00 is what goes back.
      expect([beer, itsBill]).toMatchObject([{ status: 'Paid' }, { status: 'Paid', totalPayAmt: 550, pax: 0 }]);
      expect(toPay()).toEqual(TEAS);
    },
  );

  it.each([2, 3])("two merges, to tables 2 and %i, leave each dish once, on the first one's", async (other) => {
    const { a, b, billId, upload, settle, row, toPay } = await setUpRace();
    mergeTransactionTable(a, [billId], 'table-2');
    mergeTransactionTable(b, [billId], `table-${other}`);
    await upload();
    await settle();
    // The merge that counts as first decides. If that is the second till's, the rice goes to the
    // table of this run, 2 or 3.
    const target = first === 'a' ? 2 : other;
    expect(toPay()).toEqual([`${target}: 1 rice`, ...TEAS].sort());
    expect(row().transferredToTransId).toBe(openTrans(a, table(target)).billId);
  });

  it('two merges, each into the other bill, leave each dish once', async () => {
    const { a, b, billId, upload, settle, toPay } = await setUpRace();
    const failures = vi.spyOn(console, 'error');
    for (const number of [1, 2]) order(a, number, BEER);
    await settle();
    const otherId = openTrans(b, table(2)).billId!;
    function mergeAndVoid(terminal: Terminal, sourceId: string, number: number) {
      // The beer has to be found before the merge, as it is no longer an unpaid line of its old
      // bill afterwards. Its id then leads to the copy on the other table, which is the one to
      // void.
      const [beer] = unpaidLinesOf(terminal.db, sourceId).where("itemId == 'beer'").all();
      mergeTransactionTable(terminal, [sourceId], `table-${number}`);
      deleteTransItem(terminal, terminal.db.get('TransItemV2', mergedCopyIdOf(beer!.id))!);
    }
    mergeAndVoid(a, billId, 2);
    mergeAndVoid(b, otherId, 1);
    await upload();
    await settle();
    // Which table survives depends on the order, so the leading "2: " or the like is cut off. Both
    // beers are gone, one voided by each till, and rice and teas are there once.
    const dishes = toPay().map((dish) => dish.slice(3));
    expect(dishes.sort()).toEqual(['1 rice', '1 tea', '1 tea']);
    // A row that cannot be stored is skipped with an error on the console, which would otherwise
    // pass unseen here.
    expect(failures).not.toHaveBeenCalled();
  });

  it.each(['known', 'new'])(
    'of two like dishes, a merge takes along the one that is left when the %s one was paid',
    async (which) => {
      const { a, b, billId, upload, settle, toPay, linesOn, banners } = await setUpRace();
      order(a, 1, { itemId: 'rice', qty: 1 });
      // The merging till knows the first rice and not the second. Whichever is paid, one paid and
      // one unpaid rice have to come out, so the payment must not free both nor the merge move
      // both.
      payPart(a, [linesOn(a)[which === 'known' ? 0 : 1]!]);
      mergeTransactionTable(b, [billId], 'table-2');
      await upload();
      await settle();
      expect(toPay()).toEqual(['2: 1 rice', ...TEAS]);
      expect(banners).toEqual([]);
    },
  );

  it.each<[string, (front: Terminal, beers: TransItemV2) => unknown]>([
    ['lowered', (front, beers) => updateTransItem(front, { ...beers, qty: 1 })],
    ['paid a second time', (front, beers) => payPart(front, [beers])],
  ])('a dish ordered after one like it was paid, and %s, is to pay', async (_how, serve) => {
    const { a, b, billId, upload, settle, linesOn, banners } = await setUpRace();
    order(a, 1, { ...BEER, qty: 2 }, TEA);
    await settle();
    const beers = linesOn(a).find(({ itemId }) => itemId === 'beer')!;
    payPart(a, [beers]);
    serve(b, beers);
    await upload();
    await settle();
    expect(banners).toHaveLength(1);
    // The surplus from before belongs to guests who get it back. If it could pay for later orders,
    // 2 paid beers would cover the 1 that was kept and this new one, and nobody would be asked for
    // it.
    order(a, 1, BEER);
    await settle();
    for (const { db } of [a, b]) {
      const left = leftToPay(db, db.get('TransactionV2', billId)!);
      expect(left.map(({ line, qty }) => `${qty} ${line.itemId}`).sort()).toEqual(['1 beer', '1 rice', '1 tea']);
    }
    payPart(a, linesOn(a).slice(-1));
    await settle();
    expect(banners).toHaveLength(1);
  });

  it.each([2, 1])('a dish is to pay that was ordered before %i like it were, and their table voided', async (units) => {
    const { a, b, billId, upload, settle, toPay, linesOn } = await setUpRace();
    order(a, 1, { itemId: 'cake', qty: 2 });
    await settle();
    const [, cakes] = linesOn(a);
    // This cake is not sent yet, so the void cannot mean it. It has to survive on table 1,
    // whichever number of the 2 known cakes was paid.
    order(a, 1, { itemId: 'cake', qty: 1 });
    payPart(a, [{ ...cakes!, qty: units }]);
    updateTransactionStatus(b, billId, 'Voided');
    await upload();
    await settle();
    expect(toPay()).toEqual(['1: 1 cake', ...TEAS]);
    const sold = [a, b].map(({ db }) => CAKE_STOCK - db.get('ItemStockV2', 'cake-stock')!.stock_qty);
    // What stays off stock is the paid cakes and the one still to pay. With 1 of 2 paid, the void
    // puts 1 of 3 back, which leaves 2; with both paid it puts none back, which leaves 3.
    expect(sold[0]! + sold[1]!).toBe(units + 1);
  });

  it('a merge takes along only what no part has paid', async () => {
    const { a, b, billId, upload, settle, toPay, linesOn } = await setUpRace();
    order(a, 1, { ...BEER, qty: 3 });
    await settle();
    const [rice, beer] = linesOn(a);
    payPart(a, [rice!, { ...beer!, qty: 1 }]);
    // A like beer on another table is there to be mixed up. It is neither paid by the part nor
    // moved by the merge, so table 3 still asks for it.
    order(a, 3, BEER);
    mergeTransactionTable(b, [billId], 'table-2');
    await upload();
    await settle();
    expect(toPay()).toEqual(['2: 1 tea', '2: 2 beer', '3: 1 beer', '3: 1 tea']);
  });

  it('a line that a split missed gets an open bill of its own', async () => {
    const { a, b, upload, settle, row, toPay, linesOn } = await setUpRace();
    order(a, 1, BEER);
    await settle();
    order(a, 1, BEER);
    const parts = linesOn(b).map((line) => payPart(b, [line]));
    // Refunding the part for the rice must neither make the rice due again nor keep the missed
    // beer from getting its bill.
    updateTransactionStatus(b, parts[0]!.id, 'Refunded');
    await upload();
    expect([row().status, toPay()]).toEqual(['Split', ['1: 1 beer', ...TEAS]]);
    await settle();
    expect(toPay()).toEqual(['1: 1 beer', ...TEAS]);
  });
});

it('staff hear of a paid dish that the other till took off, although only its line has changed since the last pull', async () => {
  const { a, b, settle, linesOn, banners } = await setUp();
  order(a, 1, { ...BEER, qty: 2 }, TEA);
  await settle();
  const beers = linesOn(a).find(({ itemId }) => itemId === 'beer')!;
  payPart(a, [beers]);
  updateTransItem(b, { ...beers, qty: 1 });
  await push(a);
  // The paying till takes in its own upload first, so that its next pull brings just what the
  // other till sends after this.
  await pull(a);
  await push(b);
  expect(banners).toEqual([]);
  await pull(a);
  expect(banners).toHaveLength(1);
});

it('a merge leaves behind what a part has paid, although the till that took the part is gone', async () => {
  const { a, b, billId, toPay, linesOn, settle } = await setUp();
  order(a, 1, { ...BEER, qty: 3 });
  await settle();
  const [rice, beer] = linesOn(a);
  payPart(a, [rice!, { ...beer!, qty: 1 }]);
  await push(a);
  mergeTransactionTable(b, [billId], 'table-2');
  await push(b);
  // The first till has not been heard since its upload. The merging till alone has to work out
  // that 2 of 3 beers are left, and settling afterwards must not take the paid one off again.
  expect(toPay()).toEqual(['2: 1 tea', '2: 2 beer', '3: 1 tea']);
  await settle();
  expect(toPay()).toEqual(['2: 1 tea', '2: 2 beer', '3: 1 tea']);
});

it.each([1, 3])(
  'a merge leaves to pay what a part has left of 4 beers, however many tills hear of it (%i paid)',
  async (qty) => {
    const { a, b, world, company, billId, settle, toPay, linesOn, remoteBills } = await setUp();
    const c = await openCafeTerminal(world, company, 3);
    order(a, 1, { ...BEER, qty: 4 });
    await settle();
    await pull(c);
    const beer = linesOn(b).find(({ itemId }) => itemId === 'beer')!;
    mergeTransactionTable(a, [billId], 'table-2');
    payPart(b, [{ ...beer, qty }]);
    for (const till of [a, b]) {
      await push(till);
      // After each upload all three tills fetch all bills, so each may find the merged beers and
      // the part that paid some of them. If 3 paid of 4 were taken off by more than one till,
      // fewer than the 1 that is left would remain.
      for (const other of [a, b, c])
        for (const { transaction_id } of remoteBills()) await syncTransactionsSupa_byId(other, transaction_id);
    }
    await push(c);
    await settle();
    expect(toPay()).toEqual([`2: ${4 - qty} beer`, '2: 1 rice', ...TEAS].sort());
  },
);

it('a void is undone of what a part has paid, although the till that took the part is gone', async () => {
  const { a, b, settle, linesOn, banners } = await setUp();
  order(a, 1, { itemId: 'cake', qty: 1 });
  await settle();
  const cakeOn = (till: Terminal) => linesOn(till).find(({ itemId }) => itemId === 'cake')!;
  payPart(a, [cakeOn(a)]);
  await push(a);
  deleteTransItem(b, cakeOn(b));
  await push(b);
  expect(banners).toEqual([]);
  // The cake is back on the bill for the part to go on paying. The void had raised this till's own
  // count, which has to drop to where it was.
  expect([cakeOn(b).qty, b.db.get('ItemStockV2', 'cake-stock')?.stock_qty]).toEqual([1, CAKE_STOCK]);
  // The part is another bill, whose change has an upload of its own.
  await push(b);
  await pull(a);
  expect(banners).toMatchObject([{ title: expect.stringMatching(/^1 × Cake \(\$12\.00\): give the money back/) }]);
});

describe.each([
  ['the payment arrives first', true],
  ['what was taken off arrives first', false],
])('a waiter takes dishes off while the cashier is paid for the table, and %s', (_, isPaidFirst) => {
  it.each<[string, string, (till: Terminal, beers: TransItemV2) => unknown]>([
    ['all of them', '3 × Beer ($16.50)', deleteTransItem],
    ['one of them', '1 × Beer ($5.50)', (till, beers) => updateTransItem(till, { ...beers, qty: 2 })],
  ])('%s: the cashier alone is told, once, how much that is', async (_what, items, takeOff) => {
    const { a, b, settle, linesOn, banners, row } = await setUp();
    order(a, 1, { ...BEER, qty: 3 });
    await settle();
    const { receiptNo } = pay(a);
    takeOff(b, linesOn(b).find(({ itemId }) => itemId === 'beer')!);
    // The till that uploads last finds the conflict. If that is the cashier's, the notice comes
    // with the upload; otherwise the waiter's till leaves a remark, and the cashier hears with the
    // next pull.
    const [first, last] = isPaidFirst ? [a, b] : [b, a];
    await push(first);
    await push(last);
    // The waiter's till has found out, and can only note it.
    if (isPaidFirst) expect(banners).toEqual([]);
    if (isPaidFirst) await pull(a);
    const title = `${items}: give the money back if more was paid than served`;
    expect(banners).toMatchObject([{ title, description: expect.stringContaining(receiptNo) }]);
    await settle();
    expect(banners).toHaveLength(1);
    expect(row().transaction_remarks).toBe(`More paid than ordered: ${items}`);
  });
});

it('a dish that was free and taken off needs no word, and keeps no sale from its upload', async () => {
  const { a, b, settle, linesOn, row } = await setUp();
  order(a, 1, { ...BEER, price: 0 });
  // With the rice gone, the free beer is all there is to pay. Taking it off leaves a surplus of
  // one dish worth nothing, for which neither a remark nor a notice is wanted.
  deleteTransItem(a, linesOn(a).find(({ itemId }) => itemId === 'rice')!);
  await settle();
  pay(a);
  deleteTransItem(b, linesOn(b).find(({ itemId }) => itemId === 'beer')!);
  await push(a);
  await push(b);
  await settle();
  expect(row()).toMatchObject({ status: 'Paid', transaction_remarks: null });
});

it.each(['has moved', 'is moving'])(
  'a part goes on paying for a missed line that %s to a bill of its own',
  async (when) => {
    const { a, b, world, toPay, linesOn } = await setUp();
    order(a, 1, BEER);
    await push(a);
    pay(b);
    world.forgetTraffic();
    // The closing till finds the beer that it missed and creates a bill for it. Holding that
    // request lets the part be taken while the new bill is not stored yet; in the other case the
    // move is complete by then.
    if (when === 'is moving') world.addFault({ path: BILLS_PATH, method: 'POST', kind: 'hold', times: 1 });
    const upload = push(b);
    const isMoving = () => world.requests(BILLS_PATH).some(({ method }) => method === 'POST');
    await expect.poll(isMoving, PATIENT).toBe(true);
    if (when === 'has moved') await upload;
    // This till still sees the beer on the old bill and pays it there. Both the closing upload and
    // this one have to look for such a part, as either may be the last to know.
    payPart(a, linesOn(a).slice(1));
    await push(a);
    world.clearFaults();
    await upload;
    expect(toPay()).toEqual(TEAS);
  },
);

it('a part that is cancelled on its new bill leaves the dish off stock', async () => {
  const { a, b, settle, linesOn } = await setUp();
  order(a, 1, { itemId: 'cake', qty: 3 });
  await push(a);
  pay(b);
  await push(b);
  // The cakes have moved to a new bill in the meantime, while this part is taken from the old one.
  // It has to count on the new bill, where 2 of 3 are then left to pay.
  payPart(a, [{ ...linesOn(a)[1]!, qty: 1 }]);
  await settle();
  const { billId } = openTrans(a, table(1));
  const toPay = () => leftToPay(a.db, a.db.get('TransactionV2', billId)!).map(({ qty }) => qty);
  expect(toPay()).toEqual([2]);
  cancelSplit(a, billId);
  // Cancelling the part makes its cake due again, but the cakes were served: all 3 stay off stock,
  // as they have been since the order.
  expect([toPay(), a.db.get('ItemStockV2', 'cake-stock')?.stock_qty]).toEqual([[3], CAKE_STOCK - 3]);
});

it.each([
  ['an amount', { itemDiscFeat: 1, itemDiscParam: 300 }, 450],
  ['a percentage', { itemDiscFeat: 2, itemDiscParam: 10 }, 495],
])(
  'voiding the rest of a table leaves the discount of %s on what another till was paid for',
  async (_, discount, paid) => {
    const { a, b, billId, settle, row, toPay, linesOn } = await setUp();
    order(a, 1, { ...BEER, qty: 3 });
    updateTransItem(a, { ...linesOn(a)[1]!, ...discount }, 3);
    await settle();
    payPart(a, [{ ...linesOn(a)[1]!, qty: 1 }]);
    await settle();
    updateTransactionStatus(b, billId, 'Voided');
    await settle();
    // One paid beer stays as an unpaid line on the voided bill and keeps its share of the
    // discount: 5.50 less a third of 3.00 is 4.50, and 5.50 less 10 % is 4.95.
    const kept = [a, b].map(({ db }) =>
      transItemsOf(db, billId)
        .where("status == 'Unpaid'")
        .all()
        .map((line) => line.subtotal - line.itemDiscAmount),
    );
    expect([row().status, kept, toPay()]).toEqual(['Voided', [[paid], [paid]], TEAS]);
  },
);

it.each([
  ['the payment goes up first', false, false],
  ['the dish goes up first', true, false],
  ['a phone has opened the table', false, true],
])(
  'staff hear once of a dish that a payment missed, at the till that sent it and at the one that was paid (%s)',
  async (...how) => {
    const [, isDishFirst, isOfPhone] = how;
    const { a, b, world, company, billId, settle, toPay, banners } = await setUp();
    const c = await openCafeTerminal(world, company, 3);
    // The bill then names no terminal. Whom to tell has to follow from who sent the dish and who
    // took the payment.
    if (isOfPhone) world.update(company, 'transactions', { transaction_id: billId }, { pos_id: null });
    for (const till of [a, b, c]) await pull(till);
    order(a, 1, TEA);
    pay(b);
    for (const till of isDishFirst ? [a, b] : [b, a]) await push(till);
    for (const till of [c, b, a, c, b, a]) await pull(till);
    expect(toPay()).toEqual(['1: 1 tea', ...TEAS]);
    const told = {
      title: expect.stringMatching(/^Table 1: charge the last guests for 1 × Tea \(\d+:\d\d [AP]M\)$/),
      description: expect.stringContaining('Table 1 is open again'),
    };
    expect(banners).toMatchObject([told, told]);

    // New orders and a merge change the reopened bill and its lines again, which must not bring
    // the same news a second time.
    for (const till of [a, b, c]) order(till, 1, BEER);
    mergeTransactionTable(a, [openTrans(a, table(2)).billId!], 'table-1');
    await settle();
    await pull(c);
    expect(banners).toHaveLength(2);
  },
);

it.each<[string, (till: Terminal, line: TransItemV2) => unknown, leaves: boolean]>([
  ['leaves once the dish is paid', (till) => pay(till), true],
  ['leaves once the dish is taken off', deleteTransItem, true],
  [
    'stays when the dish is merged',
    (till, line) => mergeTransactionTable(till, [line.transactionId], 'table-2'),
    false,
  ],
])('what they are told %s, be it at another till', async (_name, deal, leaves) => {
  const { a, b, world, company, settle } = await setUp();
  const banners = followBanners();
  order(a, 1, TEA);
  pay(b);
  await settle();
  expect(banners()).toEqual([expect.stringContaining('1 × Tea')]);
  const c = await openCafeTerminal(world, company, 3);
  await pull(c);
  const { billId } = openTrans(c, table(1));
  // The dish is dealt with at a till that was not there when the others were told. Their notice
  // can therefore go away only through what they pull. A merged dish is still unpaid, so its
  // notice has to stay.
  deal(c, unpaidLinesOf(c.db, billId).all()[0]!);
  await push(c);
  await settle();
  await expect.poll(banners).toHaveLength(leaves ? 0 : 1);
});

it('a merge stands for a line that another merge has missed, also when its bill was closed here', async () => {
  const { a, b, billId, settle, toPay } = await setUp();
  order(a, 1, BEER);
  await push(a);
  mergeTransactionTable(b, [billId], 'table-2');
  await push(b);
  // By now the rice is on table 2, and the beer that the first merge missed is left over. This
  // merge means both, but may take just the beer to table 3; the rice stays to pay on table 2,
  // whose payment here did not include it.
  mergeTransactionTable(a, [billId], 'table-3');
  openTrans(a, table(2));
  pay(a);
  await settle();
  expect(toPay()).toEqual(['2: 1 rice', '3: 1 beer', '3: 1 tea']);
});

it('a dish is to pay that a split had missed, also when a merge has taken along what its parts paid', async () => {
  const { a, b, world, company, billId, settle, toPay, linesOn } = await setUp();
  const c = await openCafeTerminal(world, company, 3);
  // Without the rice, the part for the beer below pays the whole bill and closes it as a split.
  deleteTransItem(a, linesOn(a)[0]!);
  await settle();
  await pull(c);
  order(a, 1, BEER);
  payPart(a, linesOn(a));
  // Its dishes go up, and the closing of the bill does not.
  world.addFault({ path: BILLS_PATH, method: 'PATCH', kind: 'drop' });
  await expect(push(a)).rejects.toThrow();
  world.clearFaults();
  mergeTransactionTable(b, [billId], 'table-2');
  await push(b);
  // This till knows neither the split nor the merge and adds to the old bill. Neither of them has
  // included the tea, so it has to come up on table 1 again.
  order(c, 1, TEA);
  for (const till of [a, c]) await push(till);
  await settle();
  expect(toPay()).toContain('1: 1 tea');
});

it('a merge of two tables that were both paid leaves none open', async () => {
  const { a, b, billId, settle, toPay } = await setUp();
  // Table 2 is then paid without the rice, and the rice is paid on table 1. The moved copy must
  // not keep table 2 open for a dish that has been paid.
  mergeTransactionTable(b, [billId], 'table-2');
  for (const number of [1, 2]) {
    openTrans(a, table(number));
    pay(a);
  }
  await push(b);
  await settle();
  expect([toPay(), openBillsOnTable(a.db, 'table-2').keys()]).toEqual([['3: 1 tea'], []]);
});

it('a merge takes no dish along that was paid where a void had missed it', async () => {
  const { a, b, world, billId, settle, toPay, row, remoteLines } = await setUp();
  order(b, 1, BEER);
  await push(b);
  updateTransactionStatus(a, billId, 'Voided');
  // The missed beer gets a bill of its own, which cannot go up yet.
  world.addFault({ path: BILLS_PATH, method: 'POST', kind: 'drop' });
  await expect(push(a)).rejects.toThrow();
  // The new bill for the missed beer exists on this till alone, and the merge takes the beer from
  // there. The other till then pays it on the old bill, so the copy on table 2 has to go.
  mergeTransactionTable(a, openBillsOnTable(a.db, 'table-1').keys(), 'table-2');
  world.clearFaults();
  pay(b);
  await push(b);
  await settle();
  expect([row().status, toPay()]).toEqual(['Paid', TEAS]);
  expect(remoteLines().filter(({ item_id, status }) => item_id === 'beer' && status === 'Paid')).toHaveLength(1);
});

it('what only a second payment covered is given back when a merge had taken it to a table that was paid', async () => {
  const { a, b, world, company, billId, settle, toPay, row, remoteLines } = await setUp();
  const c = await openCafeTerminal(world, company, 3);
  await pull(c);
  order(a, 1, BEER);
  await settle();
  openTrans(c, table(1));
  pay(c);
  mergeTransactionTable(b, [billId], 'table-2');
  openTrans(b, table(2));
  pay(b);
  openTrans(a, table(1));
  pay(a);
  await push(b);
  world.forgetTraffic();
  world.addFault({ path: LINES_PATH, method: 'PATCH', kind: 'hold', times: 1 });
  // Three payments meet: this one for rice and beer, an earlier upload for all dishes on table 2,
  // and one for the rice that gets in while this upload is held. The beer then is paid here and on
  // table 2, and may stay paid just once.
  const overtaken = push(a);
  const isClosing = () => world.requests(LINES_PATH).some(({ method }) => method === 'PATCH');
  await expect.poll(isClosing, PATIENT).toBe(true);
  await push(c);
  world.clearFaults();
  await overtaken;
  await settle();
  expect([toPay(), row().status]).toEqual([['3: 1 tea'], 'Paid']);
  expect(remoteLines().filter(({ item_id, status }) => item_id === 'beer' && status === 'Paid')).toHaveLength(1);
});

it('a part that is taken while its bill turns out to be merged reopens nothing', async () => {
  const { a, b, world, billId, settle, row, linesOn } = await setUp();
  order(a, 1, BEER);
  const holdUpload = (method: 'GET' | 'POST') => {
    world.forgetTraffic();
    world.addFault({ path: LINES_PATH, method, kind: 'hold', times: 1 });
    const isHeld = () => world.requests(LINES_PATH).some((request) => request.method === method);
    return expect.poll(isHeld, PATIENT).toBe(true);
  };
  // The promise is kept and not awaited yet, since the read that it waits for comes from the
  // upload started next.
  const hasRead = holdUpload('GET');
  const upload = push(a);
  await hasRead;
  mergeTransactionTable(b, [billId], 'table-2');
  await push(b);
  world.clearFaults();
  // The fault is set before this call first waits, so the released upload cannot slip past it. The
  // part is then taken after the upload has read the lines and before its own are stored.
  await holdUpload('POST');
  payPart(a, linesOn(a).slice(0, 1));
  world.clearFaults();
  await upload;
  expect(row().status).toBe('Transferred');
  await settle();
});

it("a split's missed line waits until the lines of all parts are there", async () => {
  const { a, b, world, company, toPay, linesOn, remoteLines } = await setUp();
  order(a, 1, BEER);
  const part = payPart(b, linesOn(b));
  await push(b);
  const partLines = remoteLines().filter(({ transaction_id }) => transaction_id === part.id);
  // The part's bill is there without its lines, so the till cannot tell whether the beer is among
  // what the parts have paid. It keeps the sale as unsent rather than ask guests for a dish that
  // may be paid.
  world.remove(company, 'transaction_items', { transaction_id: part.id });
  await push(a);
  expect([toPay(), hasUnsentSales(a)]).toEqual([TEAS, true]);

  world.seed(company, 'transaction_items', partLines);
  await push(a);
  expect([toPay(), hasUnsentSales(a)]).toEqual([['1: 1 beer', ...TEAS], false]);
});

it('a part that never arrives is not looked for with every push for good', async () => {
  const { a, world, company, billId } = await setUp();
  // No bill has this id, so waiting for its lines would never end. Days later, by the clock passed
  // below, the till gives up and the sale counts as sent.
  world.update(company, 'transactions', { transaction_id: billId }, { paidSplitTransIds: ['lost'] });
  order(a, 1, BEER);
  await push(a);
  expect(hasUnsentSales(a)).toBe(true);
  await push({ ...a, now: () => new Date(Date.now() + 4 * DAY_MS) });
  expect(hasUnsentSales(a)).toBe(false);
});

it("a part pays its line on the other terminal too, although that has changed the line's note", async () => {
  const { a, b, billId, settle, linesOn } = await setUp();
  order(a, 1, BEER);
  await settle();
  // The note makes this line differ from what the other till pays. The part has to be matched to
  // the dish all the same, or the rice would be asked for again.
  updateTransItem(a, { ...linesOn(a)[0]!, noteRemarks: 'Mild' });
  payPart(b, linesOn(b).slice(0, 1));
  await settle();
  expect(leftToPay(a.db, a.db.get('TransactionV2', billId)!)).toMatchObject([{ line: { itemId: 'beer' } }]);
});

it('a dish that a part has paid is not asked for again on the successor of its bill', async () => {
  const { a, b, settle, toPay, linesOn } = await setUp();
  order(b, 1, BEER);
  // The part pays the beer before the first till has heard of it. The closing there misses the
  // beer, but what is left over is paid, so no bill may open for it.
  payPart(b, linesOn(b).slice(1));
  pay(a);
  await settle();
  expect(toPay()).toEqual(TEAS);
});

it('a second payment is named once although an answer is lost, and outlasts later changes of the bill', async () => {
  const { a, b, world, billId, settle, row, banners } = await setUp();
  pay(a);
  pay(b, CARD);
  await push(a);
  // The change is stored, but the till sees a network error and sends it again. The repeat meets
  // its own earlier result, which must not pass for yet another payment.
  world.addFault({ path: BILLS_PATH, method: 'PATCH', kind: 'loseAnswer', times: 1 });
  await expect(pushUnsyncedTransactions(b)).rejects.toMatchObject({ reason: 'network' });
  await pull(b);
  await push(b);
  updateTransactionRemark(a, billId, 'Birthday');
  updateTransactionStatus(a, billId, 'Refunded');
  await settle();
  expect(row()).toMatchObject({ status: 'Refunded', transaction_remarks: `Birthday\n${noteOf('POS2', 'Card')}` });
  expect(banners).toHaveLength(1);
});

it('a correction of the first payment moves no money in the till that took the second', async () => {
  const { a, b, billId, settle } = await setUp();
  openTestTill(b);
  pay(a);
  pay(b, CARD);
  await settle();
  updateTransactionPayment(b, billId, CARD);
  // The payment that is corrected was taken in cash at the other till. This drawer never held that
  // money, so the entry is written with no cash.
  expect(b.db.query('TillEntryV2').all().at(-1)).toMatchObject({ entryType: 'payment_change', cashAmount: 0 });
});

it('the refund of a second payment leaves the first one standing', async () => {
  const { a, b, billId, settle, row, remoteLines, banners } = await setUp();
  pay(a);
  pay(b, CARD);
  // The refund is made before this till knows that its payment is the second. It returns that
  // money alone, so the note ends with "(given back)" and nobody is asked to act.
  updateTransactionStatus(b, billId, 'Refunded');
  await settle();
  expect(row()).toMatchObject({ status: 'Paid', transaction_remarks: `${noteOf('POS2', 'Card')} (given back)` });
  expect([remoteLines()[0]?.status, banners]).toEqual(['Paid', []]);
});

it('a remark that an earlier release has left unsent undoes no refund', async () => {
  const { a, b, billId, settle, row, remoteLines } = await setUp();
  pay(a);
  await settle();
  updateTransactionStatus(b, billId, 'Refunded', 'Cold');
  await push(b);
  // With no known version, the merge cannot tell which properties this till has changed. Its
  // "Paid" may be just an old copy, so the refund has to win while the remark still gets through.
  const unsent = { transactionRemark: 'By the window', synced: false, known: null };
  a.db.write((tx) => tx.update('TransactionV2', billId, unsent));
  await settle();
  const refunded = { status: 'Refunded', refund_remarks: 'Cold', transaction_remarks: 'By the window' };
  expect([row(), remoteLines()[0]]).toMatchObject([refunded, { status: 'Refunded' }]);
});

it.each<[string, string, (terminal: Terminal, billId: string) => void]>([
  ['a correction', 'Paid', (terminal, billId) => updateTransactionPayment(terminal, billId, CARD)],
  ['a void', 'Voided', (terminal, billId) => updateTransactionStatus(terminal, billId, 'Voided')],
  ['a refund', 'Refunded', (terminal, billId) => updateTransactionStatus(terminal, billId, 'Refunded')],
])('%s of a known payment holds without a note, also against its repeated upload', async (_, status, change) => {
  const { a, b, world, billId, settle, row, remoteLines, banners } = await setUp();
  pay(a);
  // The first till believes its payment was not stored and will send it again, after the other has
  // changed it. That repeat must neither bring the old state back nor count as a second payment.
  world.addFault({ path: BILLS_PATH, method: 'PATCH', kind: 'loseAnswer', times: 1 });
  await expect(pushUnsyncedTransactions(a)).rejects.toMatchObject({ reason: 'network' });
  await pull(b);
  change(b, billId);
  await push(b);
  await settle();
  expect([row(), remoteLines()[0], banners]).toMatchObject([{ status, transaction_remarks: null }, { status }, []]);
});

describe('a bill that a gateway has marked "Paid"', () => {
  async function setUpMarked() {
    const setting = await setUp();
    // Just the status changes: the bill is marked as paid while no till has recorded a payment for
    // it.
    setting.world.update(setting.company, 'transactions', { transaction_id: setting.billId }, { status: 'Paid' });
    return setting;
  }

  it('takes its payment without a note, and keeps it when an older copy is sent', async () => {
    const { a, b, billId, settle, row } = await setUpMarked();
    await pull(b);
    // This till's copy of the bill has the mark but no amount. Sending it for the sake of the
    // remark must not clear the payment that the other till adds.
    updateTransactionRemark(b, billId, 'By the window');
    pay(a, CARD);
    await settle();
    expect(row()).toMatchObject({ status: 'Paid', totalPayAmt: 1000, transaction_remarks: 'By the window' });
  });

  it.each([
    ['Paid', false],
    ['Voided', true],
  ])('is "%s" after a void (known to be paid: %s)', async (status, isKnown) => {
    const { b, billId, row } = await setUpMarked();
    // A void after this pull is meant for a paid bill and holds. Without the pull, staff voided
    // what looked unpaid to them, so the payment stands.
    if (isKnown) await pull(b);
    updateTransactionStatus(b, billId, 'Voided');
    await push(b);
    expect(row().status).toBe(status);
  });
});
