/*
 * Checks the way of an order from the cart to a stored bill: prices and stock limits in the cart,
 * submitting, changes to sent lines, moving and merging, receipt and order numbers, and which bill
 * is open afterwards. Each test gets a fresh terminal with the same café, a clock that it can move
 * and a list of the announcements. Tests open a bill, fill the cart and submit it, then compare
 * the database, the store and that list. What happens on another terminal is imitated by writing
 * to the database directly.
 */
import { CAKE_STOCK, openTestTill, order, pay, setUpCafe, TAXED, table } from '@tests/support/cafe';
import { sampleBill, sampleLine } from '@tests/support/database';
import { sampleOutlet, samplePos } from '@tests/support/sampleRecords';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type NewRecord, TABLE_LAYOUT_AUTO_TABLE, transItemsOf } from '@/core/database';
import {
  ADD_CART_ITEM,
  ENABLE_AUTOTABLE_DAILY_SEQUENCE,
  ENABLE_QUICK_SERVICE_MODE,
  ENABLE_TESTING_MODE,
  SET_BILL_DISC,
  SET_COMPANY_SCHEMA,
  SET_LOGGED_IN_MEMBER,
  SET_OUTLET,
  SET_POSID,
} from '@/core/store';
import { type Announcement, onAnnouncement, onAnnouncements, onSendingLines } from './announcements';
import { updateTransactionRemark } from './billCorrections';
import { createTransaction } from './billCreation';
import { addToCart, submitCart, updateCartListItem } from './cart';
import { cleanStart } from './cleanStart';
import { giveUpLinkedOrders, startLinkedOrder } from './linkedOrders';
import {
  isEmptyQuickHold,
  leaveBill,
  leaveClosedBill,
  openQuickBill,
  openTrans,
  resetEmptyQuickDraft,
  switchOpenTrans,
} from './openBill';
import { deleteTransItem, deleteTransItemByTransId, updateTransItem, updateTransItemStatus } from './orderLines';
import { nextOrderNumber } from './quickDrafts';
import { mergeTransactionTable, updateTransactionTable } from './tableMoves';

let terminal: TestTerminal;
let heard: Announcement[];
let clock: Date;

// The clock stands ten minutes before midnight, so a test reaches the next day by assigning a
// later time. The terminal reads the variable at each call and follows at once. The function
// returned at the end is run by Vitest after each test, which undoes the spies.
beforeEach(async () => {
  clock = new Date('2026-03-02T23:50');
  terminal = await createTestTerminal({ now: () => clock });
  setUpCafe(terminal);
  heard = [];
  onAnnouncements(terminal, (announcement) => heard.push(announcement));
  return () => vi.restoreAllMocks();
});

const state = () => terminal.store.getState();
const cart = () => state().cartList.cartItems;
const billOf = (id: string) => terminal.db.get('TransactionV2', id);
const linesOf = (id: string) => transItemsOf(terminal.db, id).all();
const stock = () => terminal.db.get('ItemStockV2', 'cake-stock');
/**
 * Takes the announcements out of the list, so a second call tells only what came since the first.
 * Whatever else a test reads from the list must be read before.
 */
const typesHeard = () => heard.splice(0).map(({ type }) => type);
const setTesting = (isEnabled_testingMode: boolean) =>
  terminal.store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode }));
/**
 * Stores bills as they might arrive from elsewhere: the terminal gives them no number and
 * announces nothing.
 */
const storeBills = (...bills: Partial<NewRecord<'TransactionV2'>>[]) =>
  terminal.db.write((tx) => bills.map((bill) => tx.create('TransactionV2', sampleBill(bill))));
const rice = { itemId: 'rice', qty: 1 };
const cake = { itemId: 'cake', qty: 1 };

describe('the cart', () => {
  // Two modifiers share this name, so only the number tells which price applies: 300 for number 4
  // and 100 for number 3.
  const large = (modifierNo: number) => ({ modifiers: [{ name: 'Large', modifierNo }] });

  it.each([
    ['modifiers in another order', { modifiers: ['Egg', 'Spicy'] }, { modifiers: ['Spicy', 'Egg'] }, [2300]],
    ['another note', {}, { noteRemarks: 'dry' }, [1000, 1000]],
    ['another price', {}, { price: 0 }, [1000, 0]],
    ['two modifiers of one name', large(4), large(3), [1300, 1100]],
    ['an unknown modifier', { modifiers: ['Gold', ''] }, { modifiers: ['Gold'] }, [2000]],
    ['an item sold by weight', { itemId: 'fish', qty: 0.35 }, { itemId: 'fish', qty: 0.35 }, [1750, 1750]],
  ])('adds twice with %s', (_name, first, second, subtotals) => {
    addToCart(terminal, { ...rice, ...first });
    addToCart(terminal, { ...rice, ...second });
    // One subtotal means that the second add raised the first line, two mean separate lines. Rice
    // costs 1000, so an unknown modifier adds nothing and two portions make 2000. Each 0.35 of
    // fish at 5000 is a weighing of its own, at 1750.
    expect(cart().map(({ subtotal }) => subtotal)).toEqual(subtotals);
  });

  it('refuses what is sold out or beyond the stock', () => {
    // The cart itself uses up the stock here. Nothing is submitted, so the stock record still has
    // its full count when the next cake is refused.
    addToCart(terminal, { ...cake, qty: CAKE_STOCK });
    expect(() => addToCart(terminal, cake)).toThrow('OUT_OF_STOCK');
    terminal.db.write((tx) => tx.update('ItemV2', 'rice', { isSoldOut: true }));
    expect(() => addToCart(terminal, rice)).toThrow('Fried Rice is sold out.');
    // Neither refusal may leave a trace: the first line keeps its quantity and no line of rice
    // appears.
    expect(cart()).toMatchObject([{ qty: CAKE_STOCK }]);
  });

  it('counts all lines of an item against its stock', () => {
    addToCart(terminal, { ...cake, qty: CAKE_STOCK - 1 });
    addToCart(terminal, { ...cake, noteRemarks: 'No candles' });
    expect(() => addToCart(terminal, { ...cake, noteRemarks: 'One candle' })).toThrow('OUT_OF_STOCK');
    // Edits the second cake line. Together with the first, a quantity of 2 is one more than the
    // stock.
    const edit = (qty: number) => updateCartListItem(terminal, { ...cart()[1]!, qty });
    expect(() => edit(2)).toThrow('OUT_OF_STOCK');
    terminal.db.write((tx) => tx.update('ItemStockV2', 'cake-stock', { stock_qty: 0 }));
    // Lowering must work even when the stock has since fallen to 0, or staff could not correct the
    // cart.
    edit(0.5);
    expect(cart()).toMatchObject([{ qty: CAKE_STOCK - 1 }, { qty: 0.5 }]);
  });

  it('discounts part of a line, also of an item that has sold out since', () => {
    addToCart(terminal, { ...rice, qty: 4, ...large(4) });
    terminal.db.write((tx) => tx.update('ItemV2', 'rice', { isSoldOut: true }));
    // Discounts one unit of whatever line is first at that moment, so repeated calls keep eating
    // into the undiscounted units.
    const discountOne = (itemDiscFeat: number, itemDiscParam: number) =>
      updateCartListItem(terminal, { ...cart()[0]!, itemDiscFeat, itemDiscParam }, 1);
    expect(() => discountOne(2, 101)).toThrow('between 0 and 100');
    for (const unstorable of [Number.NaN, 12.5]) expect(() => discountOne(2, unstorable)).toThrow('integer');
    // The 4 portions at 1300 become 3 plain and 1 with 10% off. The second call moves another unit
    // to that discounted line, which then has 2 units and 260 off. The third splits off a unit
    // with 200 off, and the fourth discounts the last plain unit where it stands, so two equal
    // lines remain.
    discountOne(2, 10);
    discountOne(2, 10);
    discountOne(1, 200);
    discountOne(1, 200);
    expect(cart().map(({ qty, subtotal, itemDiscAmount }) => [qty, subtotal, itemDiscAmount])).toEqual([
      [1, 1300, 200],
      [2, 2600, 260],
      [1, 1300, 200],
    ]);
  });
});

describe('submitting', () => {
  it('stores the lines as the cart priced them, with stock and the kitchen in the same write', () => {
    const { billId } = openTrans(terminal, table(1));
    addToCart(terminal, { ...cake, qty: 2, modifiers: ['Egg'], salesCategoryId: TAXED });
    const { id, taxDtls } = cart()[0]!;
    // The price rises after the cake was added. The stored subtotal must still be 2 times 1350, as
    // the guest saw it.
    terminal.db.write((tx) => tx.update('ModifierV2', 1, { modifierPrice: 999 }));
    const seen: unknown[] = [];
    // Those who send lines run inside the write, while the cart is still full. If the write fails,
    // both go back together.
    onSendingLines(terminal, (_tx, { lines }) => seen.push([terminal.db.isWriting, lines.length, cart().length]));
    // Announcements come after the commit, when the cart has been emptied.
    onAnnouncement(terminal, 'lineCreated', () => seen.push([terminal.db.isWriting, cart().length]));

    submitCart(terminal, billId);
    // A second tap on the button finds an empty cart, so it must neither store the line again nor
    // take stock twice.
    submitCart(terminal, billId);

    expect(linesOf(billId)).toMatchObject([{ id, subtotal: 2700, taxDtls, categoryId: 'food', kitchenSentAt: clock }]);
    expect(stock()).toMatchObject({ stock_qty: CAKE_STOCK - 2, synced: false });
    expect(seen).toEqual([
      [true, 1, 1],
      [false, 0],
    ]);
    expect(typesHeard()).toEqual(['billOpened', 'lineCreated', 'linesSent']);
  });

  it.each([
    ['Item not found!', () => terminal.db.write((tx) => tx.delete('ItemV2', 'rice'))],
    [
      'Transaction not found!',
      (id: string) => terminal.db.write((tx) => tx.update('TransactionV2', id, { status: 'Paid' })),
    ],
  ])('writes nothing and keeps the cart on "%s"', (message, meanwhile) => {
    const { billId } = openTrans(terminal, table(1));
    // The cake alone could be sold. With the rice failing beside it, the test shows that one bad
    // line undoes the whole cart, stock included.
    addToCart(terminal, cake);
    addToCart(terminal, rice);
    meanwhile(billId);
    expect(() => submitCart(terminal, billId)).toThrow(message);
    expect([cart().length, linesOf(billId), stock()?.stock_qty]).toEqual([2, [], CAKE_STOCK]);
    // The failed write announces nothing: only the opening of the bill, which was a write of its
    // own, is heard.
    expect(typesHeard()).toEqual(['billOpened']);
  });

  it('keeps announcements in order, whatever the subscribers do', () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const fail = () => {
      throw new Error('Broken');
    };
    onSendingLines(terminal, fail);
    onAnnouncement(terminal, 'lineCreated', fail);
    // This subscriber changes the bill while the order's announcements are still going out. Its
    // own announcement must wait until linesSent is heard.
    onAnnouncement(terminal, 'lineCreated', ({ bill }) => updateTransactionRemark(terminal, bill.id, 'Heard'));
    order(terminal, 1, rice);
    expect(typesHeard()).toEqual(['billOpened', 'lineCreated', 'linesSent', 'billChanged']);
    // One error comes from the sending subscriber and one from the lineCreated subscriber. Neither
    // stops the order or the subscribers after it.
    expect(logged).toHaveBeenCalledTimes(2);
  });

  it('leaves stock and till alone for a test bill, also when testing has ended', () => {
    openTestTill(terminal);
    setTesting(true);
    const billId = order(terminal, 1, cake);
    // Testing ends before the payment. The mark on the bill decides from then on, not the setting,
    // or a test sale would reach the till.
    setTesting(false);
    expect(pay(terminal).receiptNo).toBe('TEST#A1-0000001');
    // The stock record still counts as synced, which shows that it was not written at all.
    expect([linesOf(billId)[0]?.isTest, stock()?.synced]).toEqual([true, true]);
    expect(terminal.db.query('TillEntryV2').count()).toBe(0);
  });
});

describe('a sent line', () => {
  const figuresOf = (id: string) => linesOf(id).map((l) => [l.status, l.qty, l.subtotal, l.itemDiscAmount]);

  it('is lowered and partly discounted at its own prices, on its own bill', () => {
    const billId = order(terminal, 1, { ...cake, qty: 5, modifiers: ['Egg'] });
    const line = linesOf(billId)[0]!;
    // Another bill is open during the edit, so the changes must follow the line's own bill.
    openTrans(terminal, table(2));
    // Without items and modifiers, prices can come only from the stored line.
    terminal.db.write((tx) => [tx.deleteAll(tx.query('ItemV2')), tx.deleteAll(tx.query('ModifierV2'))]);
    heard.length = 0;

    expect(() => updateTransItem(terminal, { ...line, qty: 6 })).toThrow('SUBMITTED_TRANS_ITEM_QTY_CANNOT_INCREASE');
    // Of 5 units, 1 is taken off and voided, 3 stay plain and 1 gets the discount. The discount of
    // 5000 is cut to the unit's price of 1350 but keeps its parameter. The voided unit carries the
    // edit's discount too.
    updateTransItem(terminal, { ...line, qty: 4, itemDiscFeat: 1, itemDiscParam: 5000 }, 1);

    expect(figuresOf(billId)).toEqual([
      ['Unpaid', 3, 4050, 0],
      ['Voided', 1, 1350, 1350],
      ['Unpaid', 1, 1350, 1350],
    ]);
    // The kitchen knows the dish by the first line's id, so the split-off unit points back to it
    // and is not cooked again.
    expect(linesOf(billId)[2]).toMatchObject({ kitchenLineId: line.id, itemDiscParam: 5000, modifiers: ['Egg'] });
    expect(stock()?.stock_qty).toBe(CAKE_STOCK - 4);
    expect(heard[2]).toMatchObject({ cause: 'loweredQuantity', lines: [{ qty: 1 }] });
    expect(typesHeard()).toEqual(['lineChanged', 'lineCreated', 'linesVoided', 'lineCreated']);
  });

  it('gives its stock back once, however it is voided', () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Different notes keep the four cakes on four lines, so each can be voided in another way.
    const billId = order(terminal, 1, ...['a', 'b', 'c', 'd'].map((noteRemarks) => ({ ...cake, noteRemarks })));
    const [first, second] = linesOf(billId);
    expect([deleteTransItem(terminal, first!), deleteTransItem(terminal, first!)]).toEqual([true, false]);
    // Quantity 0 voids the line itself and adds a voided copy for the unit taken off. Only the
    // copy's unit goes back to stock, or the cake would return twice.
    updateTransItem(terminal, { ...second!, qty: 0 });
    expect(() => updateTransItem(terminal, first!)).toThrow('Item not found!');
    // Only the two lines that are still unpaid are voided here. Those voided before must not give
    // stock back again.
    updateTransItemStatus(terminal, billId, 'Voided');

    const voids = heard.flatMap((a) => (a.type === 'linesVoided' ? `${a.cause} ${a.lines.length}` : []));
    expect(voids).toEqual(['itself 1', 'loweredQuantity 1', 'allItems 2']);
    expect([stock()?.stock_qty, billOf(billId)?.status]).toEqual([CAKE_STOCK, 'Unpaid']);
  });

  it('is taken off with all others of its bill, unless that is paid, and its record stays', () => {
    const paidId = order(terminal, 2, rice);
    pay(terminal);
    const billId = order(terminal, 1, cake, rice);
    deleteTransItemByTransId(terminal, billId);
    expect(() => deleteTransItemByTransId(terminal, 'no such bill')).toThrow('Item not found!');
    // The paid bill exists, so the first check lets it pass. The refusal comes from the one that
    // asks for an unpaid bill.
    expect(() => deleteTransItemByTransId(terminal, paidId)).toThrow('Transaction not found!');

    expect([...linesOf(billId), ...linesOf(paidId)].map(({ status }) => status)).toEqual(['Voided', 'Voided', 'Paid']);
    expect([stock()?.stock_qty, billOf(billId)?.status]).toEqual([CAKE_STOCK, 'Unpaid']);
  });
});

describe('moving and merging', () => {
  it('submits the cart, copies the live lines and sends none twice', () => {
    const targetId = order(terminal, 2, rice);
    const sourceId = order(terminal, 1, cake, rice);
    deleteTransItem(terminal, linesOf(sourceId)[1]!);
    updateTransactionTable(terminal, sourceId, table(3));
    // The move names only live lines: the rice was voided before, so the cake alone is listed.
    expect(heard.at(-1)).toMatchObject({ before: { tableName: '1' }, bill: { tableName: '3' }, lines: [cake] });
    // The tea is still in the cart when the merge begins. It must be submitted to the source
    // first, or it would be left behind.
    addToCart(terminal, { itemId: 'tea', qty: 1 });
    heard.length = 0;

    mergeTransactionTable(terminal, [sourceId], 'table-2');

    const [moved, , tea] = linesOf(sourceId);
    expect(linesOf(sourceId).map(({ status }) => status)).toEqual(['Transferred', 'Voided', 'Transferred']);
    // The target's own rice has no link. The copies of cake and tea name the source lines, which
    // the kitchen has already received.
    expect(linesOf(targetId).map(({ kitchenLineId }) => kitchenLineId)).toEqual([null, moved?.id, tea?.id]);
    expect(billOf(sourceId)).toMatchObject({ status: 'Transferred', transferredToTransId: targetId });
    // Only the cake that was first ordered is off the stock, since copying a line to another bill
    // moves no goods.
    expect([cart(), stock()?.stock_qty]).toEqual([[], CAKE_STOCK - 1]);
    expect(typesHeard()).toEqual(['lineCreated', 'linesSent', 'billMerged']);
  });

  it('numbers no bill that has a table, be it opened or moved there', () => {
    const { outletId } = billOf(order(terminal, 2, rice))!;
    const [pos] = terminal.db.query('PosDetailsV2').all();
    terminal.db.write((tx) => {
      tx.update('PosDetailsV2', pos!.id, { TblLayoutType: TABLE_LAYOUT_AUTO_TABLE });
      tx.create('TableV2', { tableId: 'table-1', titleName: '1', outletId, status: 'true' });
    });
    // Table 1 has a record, so its bill gets no number of its own. Table 7 has none, and under
    // this layout its bill counts as a numbered order.
    const [seated, numbered] = [order(terminal, 1, rice), order(terminal, 7, rice)];
    const areNumbered = () => [seated, numbered].map((id) => billOf(id)?.isAutoTable);
    expect(areNumbered()).toEqual([false, true]);
    updateTransactionTable(terminal, numbered, table(3));
    expect(areNumbered()).toEqual([false, false]);
  });

  it('changes nothing when a source is gone, the table is free, or a test bill would become real', () => {
    order(terminal, 2, rice);
    const sourceId = order(terminal, 1, rice);
    addToCart(terminal, cake);
    // The first source could be merged. Since the second is missing, neither may be.
    expect(() => mergeTransactionTable(terminal, [sourceId, 'gone'], 'table-2')).toThrow('Transaction not found!');
    // The only bill on table 1 is the source itself, which cannot be its own target.
    expect(() => mergeTransactionTable(terminal, [sourceId], 'table-1')).toThrow('Transaction not found!');
    expect([billOf(sourceId)?.status, linesOf(sourceId).length, cart().length]).toEqual(['Unpaid', 1, 1]);
    setTesting(true);
    // The order is taken in testing mode, so its bill is a test bill, while the one on table 2 is
    // real.
    expect(() => mergeTransactionTable(terminal, [order(terminal, 3, rice)], 'table-2')).toThrow('testing-mode');
  });
});

describe('receipt numbers', () => {
  const at = (day: number) => new Date(2026, 2, day);

  it.each([
    ["another terminal's newest bill", [{ receiptNo: '#A2-0000041' }], '#A1-0000042'],
    ['the count of bills', [{ receiptNo: 'QR' }, { receiptNo: 'QR', isTest: null }], '#A1-0000003'],
    [
      'its own highest, after the clock was set back',
      [
        { receiptNo: '#A1-0000090', startDatetime: at(1) },
        { receiptNo: '#A11-0000500', startDatetime: at(1) },
        { receiptNo: '#A1-0000007', startDatetime: at(9) },
      ],
      '#A1-0000091',
    ],
    [
      'neither test bills nor other outlets',
      [
        { receiptNo: 'TEST#A1-0000050', isTest: true },
        { receiptNo: '#A1-0000060', outletId: 'other' },
      ],
      '#A1-0000001',
    ],
  ])('follow %s', (_name, bills, next) => {
    // The number after another terminal's 41 is 42. Two bills without a usable number count as 2,
    // so 3 follows. After the clock was set back, the newest bill says 7 but this terminal's
    // highest is 90, so 91 follows; the 500 belongs to #A11, not #A1.
    storeBills(...bills);
    expect(createTransaction(terminal, table(1)).receiptNo).toBe(next);
  });

  // Each call sells on the given terminal and outlet, and stores a bill that later calls count on
  // from.
  const sellAt = (isSelected_POSID: string, selectedOutlet_id = 'outlet-1') => {
    terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id, selectedOutlet_name: '' }));
    terminal.store.dispatch(SET_POSID({ isSelected_POSID, isSelected_POSTitle: '' }));
    return createTransaction(terminal, table(1)).receiptNo;
  };

  it('need a known terminal, except in the shared schema', () => {
    expect(() => sellAt('unknown')).toThrow('not known');
    terminal.store.dispatch(SET_COMPANY_SCHEMA({ companySchema: 'app_public', companyName: '' }));
    expect(sellAt('unknown')).toBe('#A1-0000001');
  });

  it("tell a company's terminals and outlets apart in the shared schema, and go on from the numbers before", () => {
    terminal.store.dispatch(SET_COMPANY_SCHEMA({ companySchema: 'app_public', companyName: '' }));
    terminal.db.write((tx) => {
      tx.update('OutletV2', 'outlet-1', { outlet_intId: 7001 });
      tx.create('OutletV2', sampleOutlet({ id: 'a later one', outlet_intId: 7304 }));
      tx.create('PosDetailsV2', samplePos({ POSID: 'POS2', id_int: 9100 }));
    });
    storeBills({ receiptNo: '#A1-0000041' });
    // The letter follows the outlet and the digit the terminal. Both terminals of an outlet share
    // one run of numbers, so 41 leads to 42 and 43, while the second outlet starts at 1.
    expect([sellAt('POS2'), sellAt('POS1'), sellAt('POS2', 'a later one'), sellAt('POS1', 'a later one')]).toEqual([
      '#A2-0000042',
      '#A1-0000043',
      '#B2-0000001',
      '#B1-0000002',
    ]);
  });
});

describe('opening a bill', () => {
  it("picks the earliest of a table's bills, and no test bill for a real guest", () => {
    const [early, late] = [new Date(1000), new Date(2000)];
    // Bills b and c begin at the same moment, and the id decides between them. The test bill and
    // the paid one are earlier still, but must be passed over.
    storeBills(
      { id: 'a', startDatetime: late },
      { id: 'c', startDatetime: early },
      { id: 'b', startDatetime: early },
      { id: 'test', startDatetime: new Date(0), isTest: true },
      { id: 'paid', startDatetime: new Date(0), status: 'Paid' },
    );
    expect(openTrans(terminal, table(1)).billId).toBe('b');
  });

  it('keeps the cart for its own bill, and nothing of the checkout for the next', () => {
    const { dispatch } = terminal.store;
    dispatch(SET_LOGGED_IN_MEMBER('mei'));
    openTrans(terminal, table(1));
    addToCart(terminal, rice);
    expect(state().membership.loggedInMemberId).toBe('mei');
    leaveBill(terminal);
    expect(state().membership.loggedInMemberId).toBeNull();
    // The same table leads back to the same unpaid bill, which owns the cart, so nothing is
    // dropped.
    expect([openTrans(terminal, table(1)).dropped, cart().length]).toEqual([undefined, 1]);

    dispatch(SET_BILL_DISC({ billDiscFeat: 2, billDiscParam: 50 }));
    // The rice was chosen for table 1 and may not slip onto table 2's bill. It is handed back so
    // that staff can be told.
    const { dropped } = openTrans(terminal, table(2));
    expect(dropped).toMatchObject({ bill: { tableName: '1' }, lines: [{ itemId: 'rice' }] });
    expect(cart()).toEqual([]);
    expect(state().paymentPaidAmount.billDiscFeat).toBe(0);
  });

  it.each(['Paid', 'Voided'] as const)('tells what was in the cart of a bill that is %s elsewhere', (status) => {
    const billId = order(terminal, 1, rice);
    addToCart(terminal, cake);
    // While the bill is unpaid this call changes nothing, so it can be repeated without harm.
    expect(leaveClosedBill(terminal)).toEqual({});
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { status }));
    expect(leaveClosedBill(terminal)).toMatchObject({ dropped: { bill: { id: billId }, lines: [cake] } });
    expect([state().openTrans.transactionId, cart()]).toEqual(['', []]);
  });

  it('names a bill that is closed elsewhere while nothing is in its cart', () => {
    const billId = order(terminal, 1, rice);
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { status: 'Paid' }));
    expect(leaveClosedBill(terminal)).toMatchObject({ closed: { id: billId } });
    // The first call left the bill, so it is reported only once.
    expect(leaveClosedBill(terminal)).toEqual({});
  });

  it('goes to the bill that its own was merged into elsewhere, and takes the cart along', () => {
    const merge = (id: string, transferredToTransId: string) =>
      terminal.db.write((tx) => tx.update('TransactionV2', id, { status: 'Transferred', transferredToTransId }));
    // The bill on table 4 is ordered last and is therefore the open one. Its cart is empty after
    // the order.
    const [last, between, first, empty] = [3, 2, 1, 4].map((number) => order(terminal, number, rice));
    merge(empty!, first!);
    expect([leaveClosedBill(terminal), state().openTrans.transactionId]).toEqual([{}, first]);
    addToCart(terminal, cake);
    merge(first!, between!);
    // The first bill now leads to the second and that to the third. Only the end of the chain is
    // unpaid, so the dishes must go there.
    merge(between!, last!);
    expect(leaveClosedBill(terminal)).toMatchObject({ kept: { bill: { id: first }, lines: [cake] } });
    expect(state()).toMatchObject({
      openTrans: { transactionId: last },
      cartList: { transactionId: last, cartItems: [cake] },
    });

    // This closes the chain to a ring without an unpaid bill. The search must still end, and the
    // cake is dropped because no bill can take it.
    merge(last!, first!);
    expect(leaveClosedBill(terminal)).toMatchObject({ dropped: { bill: { id: last }, lines: [cake] } });
    expect([state().openTrans.transactionId, cart()]).toEqual(['', []]);
  });

  it('takes the cart along to a new quick bill, and from a draft that is deleted', () => {
    const heldId = order(terminal, 1, rice);
    addToCart(terminal, cake);
    const draftId = openQuickBill(terminal).billId;
    expect(state().cartList).toMatchObject({ transactionId: draftId, cartItems: [cake] });
    // The draft has no lines, so switching away deletes it. With its owner gone the cart is not
    // foreign to the held bill and goes over to it.
    expect(switchOpenTrans(terminal, heldId).dropped).toBeUndefined();
    expect([billOf(draftId), state().cartList.transactionId, cart().length]).toEqual([undefined, heldId, 1]);
  });
});

describe('quick service', () => {
  // Reads the number after submitting, because a draft's number may still change when its order
  // starts.
  function takeOrder(): string {
    const { billId } = openQuickBill(terminal);
    addToCart(terminal, rice);
    submitCart(terminal, billId);
    return billOf(billId)!.tableName;
  }

  beforeEach(() => {
    terminal.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
  });

  it('uses a number again once its order is paid, where staff want that, and never another one than it shows', () => {
    terminal.store.dispatch(ENABLE_AUTOTABLE_DAILY_SEQUENCE({ isEnabled_autoTableDailySequence: false }));
    // Paying closes the second order, the one that is open, and frees its number. The first order
    // still holds 1, so the next one gets 2 again.
    expect([takeOrder(), takeOrder(), pay(terminal).tableName, takeOrder()]).toEqual(['1', '2', '2', '2']);
    expect(heard.slice(0, 2)).toMatchObject([{ isDraft: true }, { change: 'started' }]);
    const { billId } = openQuickBill(terminal);
    expect(billOf(billId)?.tableName).toBe('3');
    // Number 1 becomes free while the draft already shows 3. Submitting must not swap it for the
    // lower one.
    terminal.db.write((tx) => {
      for (const id of tx.query('TransactionV2').where("tableName == '1'").keys())
        tx.update('TransactionV2', id, { status: 'Paid' });
    });
    addToCart(terminal, rice);
    submitCart(terminal, billId);
    expect(billOf(billId)?.tableName).toBe('3');
  });

  it('counts up through the day and starts anew, also with a draft from before midnight', () => {
    // With the daily sequence a paid order keeps its number for the day, so the second order gets
    // 2 and not 1.
    expect([takeOrder(), pay(terminal).tableName, takeOrder(), pay(terminal).tableName]).toEqual(['1', '1', '2', '2']);
    const { billId } = openQuickBill(terminal);
    clock = new Date('2026-03-03T07:00');
    addToCart(terminal, rice);
    submitCart(terminal, billId);
    // A draft from last night takes its number and its start time when the order is sent, so it
    // counts as the first of the new day.
    expect(pay(terminal)).toMatchObject({ tableName: '1', startDatetime: clock });
    expect(takeOrder()).toBe('2');
  });

  it('drops only an empty draft from before the given time', () => {
    takeOrder();
    expect(resetEmptyQuickDraft(terminal)).toBe(false);
    const { billId } = openQuickBill(terminal);
    // The draft began at exactly this time, which is not before it, so it stays. Midnight is ten
    // minutes later and removes it.
    expect(resetEmptyQuickDraft(terminal, { onlyIfBefore: clock })).toBe(false);
    expect(resetEmptyQuickDraft(terminal, { onlyIfBefore: new Date('2026-03-03T00:00') })).toBe(true);
    expect([billOf(billId), state().openTrans.transactionId]).toEqual([undefined, '']);
  });

  it('keeps an empty order whose link a guest holds, also while that cannot be uploaded', () => {
    const { billId } = openQuickBill(terminal);
    expect(isEmptyQuickHold(terminal, billId)).toBe(true);
    startLinkedOrder(terminal, billId);
    expect([isEmptyQuickHold(terminal, billId), resetEmptyQuickDraft(terminal)]).toEqual([false, false]);
    // Leaving an empty draft normally deletes it. The link keeps this one, since a guest may still
    // order by it.
    switchOpenTrans(terminal, order(terminal, 1, rice));
    expect(billOf(billId)?.status).toBe('Unpaid');
  });

  it('gives up links of yesterday that no guest has used, which hold no number', () => {
    const openLinked = () => {
      const { billId } = openQuickBill(terminal);
      startLinkedOrder(terminal, billId);
      leaveBill(terminal);
      return billOf(billId)!;
    };
    const ordered = openLinked();
    switchOpenTrans(terminal, ordered.id);
    addToCart(terminal, rice);
    submitCart(terminal, ordered.id);
    leaveBill(terminal);
    const unused = openLinked();
    // On the same day nothing is given up, even though the second order is still empty.
    giveUpLinkedOrders(terminal);
    expect(billOf(unused.id)).toMatchObject({ status: 'Unpaid', tableName: '2' });

    clock = new Date('2026-03-03T07:00');
    // The new order gets 2 before the old ones are given up. The order with rice still holds 1,
    // but the unused link does not hold its 2.
    expect(openLinked()).toMatchObject({ tableName: '2' });
    giveUpLinkedOrders(terminal);
    expect([ordered, unused].map(({ id }) => billOf(id)?.status)).toEqual(['Unpaid', 'Voided']);
  });
});

describe('"New Bill"', () => {
  // The random table id belongs to no real table, so each call opens a bill of its own under the
  // next number.
  const openNewBill = () =>
    openTrans(terminal, { tableId: crypto.randomUUID(), headCount: 2, ...nextOrderNumber(terminal) }).billId;
  const send = (billId: string) => {
    addToCart(terminal, rice);
    submitCart(terminal, billId);
    return billOf(billId)?.tableName;
  };

  beforeEach(() => {
    const [pos] = terminal.db.query('PosDetailsV2').keys();
    terminal.db.write((tx) => tx.update('PosDetailsV2', pos!, { TblLayoutType: TABLE_LAYOUT_AUTO_TABLE }));
  });

  it('passes over the numbers of held tables, and goes on from those of orders', () => {
    storeBills({ tableName: 'T1' }, { tableName: '2' }, { tableName: '30' });
    // Each order is paid before the next one, yet its number is not used again. The held table 2
    // is skipped, and the 30 does not make the count jump.
    const numbers = [1, 2, 3].map(() => {
      send(openNewBill());
      return pay(terminal).tableName;
    });
    expect(numbers).toEqual(['1', '3', '4']);
  });

  const soon = new Date('2026-03-02T23:51');
  it.each<[string, Partial<NewRecord<'TransactionV2'>>, boolean, string]>([
    ['of an open order', {}, true, '2'],
    ['of a guest who has paid and waits', { status: 'Paid' }, true, '2'],
    ['that an order without dishes got before it', { startDatetime: new Date('2026-03-02T23:49') }, false, '2'],
    ['that an order without dishes got after it', { startDatetime: soon }, false, '1'],
    ['of a voided order', { status: 'Voided' }, true, '1'],
    ['of an order of yesterday', { status: 'Paid', startDatetime: new Date('2026-03-01T23:49') }, true, '1'],
    ['of a table', { isAutoTable: false }, true, '1'],
  ])('under the number %s', (_, values, hasDishes, expected) => {
    const billId = openNewBill();
    // Another order with number 1 appears after this bill was opened but before its dishes are
    // sent. Values given by a case override the later start time.
    const [other] = storeBills({ tableName: '1', isAutoTable: true, startDatetime: soon, ...values });
    if (hasDishes) terminal.db.write((tx) => tx.create('TransItemV2', sampleLine({ transactionId: other!.id })));
    // A result of 2 means that this bill gives way. Dishes on the other order settle it whatever
    // its start; without dishes the earlier start wins.
    expect(send(billId)).toBe(expected);
  });

  it('never takes another number than its docket bears', () => {
    const billId = openNewBill();
    expect(send(billId)).toBe('1');
    // The bill has no live line now, but its voided one shows that a docket with number 1 went
    // out. The earlier order may not push it off that number.
    deleteTransItemByTransId(terminal, billId);
    storeBills({ tableName: '1', isAutoTable: true, startDatetime: new Date('2026-03-02T23:49') });
    expect(send(billId)).toBe('1');
  });
});

describe('the clean start', () => {
  it('comes back to the bill of the cart lines that are not on it yet, and with nothing else of the guest', () => {
    const { billId } = openTrans(terminal, table(1));
    addToCart(terminal, rice);
    const submitted = cart()[0]!;
    submitCart(terminal, billId);
    addToCart(terminal, cake);
    // Puts a stored line back into the cart, as after a stop between storing the order and
    // emptying the cart. Its id is already on the bill, so it must not be sold twice.
    terminal.store.dispatch(ADD_CART_ITEM(submitted));
    terminal.store.dispatch(SET_BILL_DISC({ billDiscFeat: 2, billDiscParam: 50 }));

    cleanStart(terminal);

    expect(state()).toMatchObject({
      cartList: { transactionId: billId, cartItems: [cake] },
      openTrans: { transactionId: billId },
      paymentPaidAmount: { billDiscFeat: 0 },
    });
    submitCart(terminal, billId);
    cleanStart(terminal);
    // With an empty cart there is nothing to come back to, so no bill is open.
    expect(state().openTrans.transactionId).toBe('');
  });

  it.each([600, -6])('sells without a tax that an earlier release stored with a rate of %d', (taxRate) => {
    // Neither rate is a usable percentage. The clean start has to leave this tax out, while the
    // service charge of 10 in the same category still applies.
    terminal.db.write((tx) => tx.update('TaxV2', 2, { taxRate }));
    cleanStart(terminal);
    const billId = order(terminal, 1, { ...rice, salesCategoryId: TAXED });
    expect(linesOf(billId)[0]?.taxDtls).toMatchObject([{ titleName: 'Service', taxRate: 10 }]);
  });

  it('keeps the draft of an order that was being taken', () => {
    const { billId } = openQuickBill(terminal);
    addToCart(terminal, rice);
    // The bill has no lines yet, but its cart has rice. That alone must keep the draft from being
    // removed as empty.
    cleanStart(terminal);
    expect([state().openTrans.transactionId, state().cartList.transactionId]).toEqual([billId, billId]);
  });

  it('removes the open draft, and test bills with their lines and cart', () => {
    const realId = order(terminal, 1, rice);
    openQuickBill(terminal);
    cleanStart(terminal);
    // Testing starts only after the first clean start, because the clean start also switches it
    // off.
    setTesting(true);
    order(terminal, 2, rice);
    addToCart(terminal, cake);
    cleanStart(terminal);

    expect(terminal.db.query('TransactionV2').keys()).toEqual([realId]);
    expect(terminal.db.query('TransItemV2').all()).toEqual(linesOf(realId));
    expect([cart(), state().generalSetting.isEnabled_testingMode]).toEqual([[], false]);
  });
});
