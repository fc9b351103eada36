import type { CafeTerminal } from '@tests/support/twoTerminals';
import { itemStockOf, transItemsOf } from '@/core/database';
import { formatMoney, parseMoneyCents } from '@/core/money';
import { sum, sumBy } from '@/core/numbers';
import { readReceipt } from '@/printing/operations/documents';
import { leftToPay } from '@/sales/operations/paidParts';
import { signedLines, totalOfLines } from '@/till/rules/paymentLines';
import { type Books, booksOfBackend, booksOfTill, isOfScene, openUnits, paidUnits } from './books';
import { CREDIT, POINTS, type Restaurant, type Scene, STOCK } from './restaurant';
import type { Deeds, Units } from './staff';

/** The end of one scene, as its owner finds it. */
interface End {
  restaurant: Restaurant;
  scene: Scene;
  books: Books;
  /** What banners have told staff of this scene's bills. */
  told: string;
}

const tillsOf = ({ tills }: Restaurant) =>
  tills.map((till, index): [string, CafeTerminal] => [`POS${index + 1}`, till]);

const differing = (what: string, is: unknown, expected: unknown) =>
  is === expected ? [] : [`${what} is ${is} and not ${expected}`];

const ASKS_FOR_MONEY = /give back|refund/i;
const AMOUNT = /\d[\d,]*\.\d\d/g;
const amountsIn = (text: string) => sum((text.match(AMOUNT) ?? []).map(parseMoneyCents));

/** Both tills have what the back end has, and nothing is left to send. */
function disagreements({ restaurant, scene, books }: End): string[] {
  const statesOf = ({ bills, lines }: Books) => [
    ...bills.map(({ id, table, status, total, method, remark }) =>
      `bill ${id.slice(-4)} on ${table}: ${status} ${formatMoney(total)} ${method} ${remark}`.trim(),
    ),
    ...lines.map(({ id, qty, status, billId }) => `line ${id.slice(-4)}: ${qty} ${status} on ${billId.slice(-4)}`),
  ];
  const there = statesOf(books);
  return tillsOf(restaurant).flatMap(([name, till]) => {
    const here = statesOf(booksOfTill(till, scene));
    const onlyHere = here.filter((state) => !there.includes(state));
    const onlyThere = there.filter((state) => !here.includes(state));
    const unsent = till.db.query('TransactionV2').where('synced == false').all();
    return [
      ...(onlyHere.length + onlyThere.length > 0
        ? [`${name} has [${onlyHere.join(', ')}] where the back end has [${onlyThere.join(', ')}]`]
        : []),
      ...differing(
        `the number of bills that ${name} has yet to send`,
        unsent.filter((bill) => isOfScene(scene, bill.tableName)).length,
        0,
      ),
    ];
  });
}

/** What has been paid for stays paid, what somebody took off stays off, and all else is to pay. */
function wantedUnits({ ordered: orders, payments, paidOut, takenOff, longGone, partsOfVoided }: Deeds, itemId: string) {
  const unitsIn = (all: readonly Units[]) => all.map((units) => units.get(itemId) ?? 0);
  const ordered = sum(unitsIn([orders])) - sum(unitsIn(longGone));
  const standing = payments.filter((payment) => !paidOut.includes(payment));
  const paidFor = sum(unitsIn(standing.map(({ units }) => units)));
  const rest = ordered - Math.min(ordered, paidFor);
  const beside = paidOut.filter(({ billId }) => partsOfVoided.has(billId)).map(({ units }) => units);
  // Two who take off one cake each may mean the same one.
  const removed = unitsIn(takenOff);
  const [least, most] = [sum(removed) + sum(unitsIn(beside)), Math.max(0, ...removed)].map(
    (units) => rest - Math.min(rest, units),
  );
  const open = Array.from({ length: most! - least! + 1 }, (_, more) => least! + more);
  return { ordered, paidFor, paid: ordered - rest, open };
}

function unitsToPayOn({ db }: CafeTerminal, scene: Scene, itemId: string): number {
  const bills = db.query('TransactionV2').where("status == 'Unpaid'").all();
  const left = bills.filter(({ tableName }) => isOfScene(scene, tableName)).flatMap((bill) => leftToPay(db, bill));
  return sumBy(
    left.filter(({ line }) => line.itemId === itemId),
    ({ qty }) => qty,
  );
}

/** Each unit is on one bill, once in the kitchen, and off the stock while it is sold. */
function miscountedDishes({ restaurant, scene, books, told }: End): string[] {
  const { world, company, staff } = restaurant;
  return Object.entries(scene.items).flatMap(([dish, itemId]) => {
    const wanted = wantedUnits(staff.deeds, itemId);
    const [paid, open] = [paidUnits(books, itemId), openUnits(books, itemId)];
    const title = restaurant.a.db.get('ItemV2', itemId)?.titleName ?? dish;
    // Two parts for one unit may both stay, when staff know what to give back.
    const isTold = told.includes(title) || amountsIn(told) > 0;
    const mostPaid = isTold ? wanted.paidFor : wanted.paid;
    const isRight = paid >= wanted.paid && paid <= Math.max(wanted.paid, mostPaid) && wanted.open.includes(open);
    const stock = world.rows(company, 'rel_item_stock', { item_id: itemId })[0]?.stock_qty;
    const sold = wanted.paid + (wanted.open.includes(open) ? open : wanted.open[0]!);
    return [
      ...(isRight
        ? []
        : [
            `of ${wanted.ordered} ${dish}, ${paid} are paid and ${open} to pay, and not ${wanted.paid} and ${wanted.open.join(' or ')}`,
          ]),
      ...tillsOf(restaurant).flatMap(([name, till]) => [
        ...differing(`${dish} to pay on ${name}`, unitsToPayOn(till, scene, itemId), open),
        ...differing(
          `${dish} in stock on ${name}`,
          itemStockOf(till.db, itemId, company.outletId).first()?.stock_qty,
          stock,
        ),
      ]),
      ...(stock === undefined ? [] : differing(`${dish} in stock`, stock, STOCK - sold)),
      ...differing(
        `${dish} sent to the kitchen`,
        staff.deeds.cooked.get(itemId) ?? 0,
        staff.deeds.ordered.get(itemId) ?? 0,
      ),
    ];
  });
}

/** The last part closes its bill, whichever till has taken it. */
function forgottenTables({ restaurant: { a }, scene }: End): string[] {
  const bills = a.db.query('TransactionV2').where("status == 'Unpaid'").all();
  const split = bills.filter((bill) => isOfScene(scene, bill.tableName) && bill.paidSplitTransIds.length > 0);
  return split
    .filter((bill) => leftToPay(a.db, bill).length === 0)
    .map(({ tableName }) => `table ${tableName} stays open with nothing left to pay`);
}

/** A guest reads what was paid or is to pay, and no dish that has left the bill. */
function wrongReceipts({ restaurant: { a }, scene }: End): string[] {
  const bills = a.db.query('TransactionV2').where("status IN {'Paid', 'Unpaid'}").all();
  return bills
    .filter(({ tableName }) => isOfScene(scene, tableName))
    .flatMap((bill) => {
      const printed = readReceipt(a, bill.id, 'Reprint')?.lines ?? [];
      const paid = transItemsOf(a.db, bill.id).where("status == 'Paid'").all();
      const due: readonly { qty: number }[] = bill.status === 'Paid' ? paid : leftToPay(a.db, bill);
      return differing(
        `the number of dishes on the receipt of a ${bill.status} bill`,
        sumBy(
          printed.filter(({ status }) => status !== 'Voided'),
          ({ qty }) => qty,
        ),
        sumBy(due, ({ qty }) => qty),
      );
    });
}

function moneyInTill({ db }: CafeTerminal, scene: Scene): number {
  const entries = db.query('TillEntryV2').all();
  return sumBy(
    entries.filter(({ transactionId }) => isOfScene(scene, db.get('TransactionV2', transactionId)?.tableName)),
    ({ entryType, payments }) => {
      const lines = signedLines(entryType, JSON.parse(payments));
      return totalOfLines(lines.filter(({ method }) => !['Credit', 'Points'].includes(method)));
    },
  );
}

/** What the paid bills hold of units that were paid before, or `takenOff`, at full price. Each payment is rounded. */
function paidBeyondOrder({ restaurant, scene, books }: End, takenOff: readonly Units[]): number {
  const { a, staff } = restaurant;
  const exact = sumBy(Object.values(scene.items), (itemId) => {
    const ordered = wantedUnits(staff.deeds, itemId).ordered - sumBy(takenOff, (units) => units.get(itemId) ?? 0);
    return Math.max(0, paidUnits(books, itemId) - Math.max(0, ordered)) * (a.db.get('ItemV2', itemId)?.price ?? 0);
  });
  return 5 * Math.ceil(exact / 5);
}

/** Guests' money is on a paid bill, or staff were told how much of it is not. */
function missingMoney(end: End): string[] {
  const { restaurant, scene, books, told } = end;
  const { payments, paidOut, takenOff } = restaurant.staff.deeds;
  const moneyOf = (all: typeof payments) =>
    sumBy(
      all.filter(({ table }) => isOfScene(scene, table)),
      ({ money }) => money,
    );
  const taken = moneyOf(payments) - moneyOf(paidOut);
  const booked = sumBy(
    books.bills.filter(({ status }) => status === 'Paid'),
    ({ money }) => money,
  );
  const remarks = books.bills.flatMap(({ remark }) => remark.split('\n'));
  const named = amountsIn(told) || amountsIn(remarks.filter((line) => !line.endsWith('(given back)')).join('\n'));
  const unbooked = Math.abs(taken - booked);
  const most = unbooked + paidBeyondOrder(end, takenOff);
  const money = `${formatMoney(taken)} taken, ${formatMoney(booked)} on paid bills, ${formatMoney(named)} named to staff`;
  const inTills = sumBy(tillsOf(restaurant), ([, till]) => moneyInTill(till, scene));
  return [
    ...(named >= unbooked && named <= most ? [] : [money]),
    ...(unbooked + paidBeyondOrder(end, []) === 0 && ASKS_FOR_MONEY.test(told)
      ? ['staff are to give money back, and nobody has paid twice']
      : []),
    ...differing('the money in the tills', formatMoney(inTills), formatMoney(taken)),
  ];
}

/** What one till has corrected or moved is not put back by another that had not heard of it. */
function undoneEdits({ restaurant, books }: End): string[] {
  const { corrections, moves } = restaurant.staff.deeds;
  return books.bills.flatMap(({ id, posId, status, method, table }) => {
    const methods = corrections.filter((one) => one.billId === id && one.posId === posId).map((one) => one.method);
    const tables = moves.filter(({ billId }) => billId === id).map((one) => one.table);
    const isUndone = (is: string, wanted: string[]) => wanted.length > 0 && !wanted.includes(is);
    return [
      ...(status === 'Paid' && isUndone(method, methods)
        ? [`the payment is ${method} again after its correction`]
        : []),
      ...(status === 'Unpaid' && isUndone(table, tables)
        ? ['the bill is back at the table that it was moved from']
        : []),
    ];
  });
}

/** Credit, points and vouchers are as the bills that bear them. */
function wrongBalances({ restaurant, scene, books }: End): string[] {
  const { world, company, staff } = restaurant;
  const standing = staff.deeds.payments.filter(({ billId, posId }) =>
    books.bills.some((bill) => bill.id === billId && bill.status === 'Paid' && bill.posId === posId),
  );
  const [member] = world.rows(company, 'membership', { id: scene.memberId });
  const uses = world.rows(company, 'voucher_redemption').filter(({ voucherId, rewardStatus, cashbackStatus }) => {
    const isInForce = rewardStatus === 'success' && cashbackStatus !== 'cancelled';
    return isInForce && scene.voucherIds.includes(voucherId ?? '');
  });
  return [
    ...differing("the member's credit", member?.memberCredit, CREDIT - sumBy(standing, ({ credit }) => credit)),
    ...differing("the member's points", member?.memberPoints, POINTS - sumBy(standing, ({ points }) => points)),
    ...differing(
      'the number of vouchers used',
      uses.length,
      sumBy(standing, ({ voucherUses }) => voucherUses),
    ),
  ];
}

/** All in which a scene has not ended as its owner counts on, once both tills are quiet. */
export function miscounts(restaurant: Restaurant, scene: Scene): string[] {
  const books = booksOfBackend(restaurant, scene);
  const receiptNos = [books, ...tillsOf(restaurant).map(([, till]) => booksOfTill(till, scene))]
    .flatMap(({ bills }) => bills.map(({ receiptNo }) => receiptNo))
    .filter(Boolean);
  const banners = restaurant.notices.filter(({ description }) =>
    receiptNos.some((receiptNo) => description?.includes(receiptNo)),
  );
  const end = { restaurant, scene, books, told: banners.map(({ title }) => title).join(' ') };
  const found = [
    ...disagreements(end),
    ...miscountedDishes(end),
    ...forgottenTables(end),
    ...wrongReceipts(end),
    ...missingMoney(end),
    ...undoneEdits(end),
    ...wrongBalances(end),
  ];
  return found.length > 0 ? [...found, `staff were told: ${end.told || 'nothing'}`] : [];
}
