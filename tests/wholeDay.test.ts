/*
 * Plays one trading day on a counter, a bar and a kitchen screen, then checks that independent
 * records of it agree. The chapters share one restaurant and build on each other's bills, so their
 * order matters. The printed receipts are compared with fixed figures first, and their sums then
 * become the yardstick for till closures, back end, reports, gateway and invoice.
 */
import { expect, test } from 'vitest';
import { eventually, openTab, sees } from './support/steps/anyScreen';
import { openProfile } from './support/steps/members';
import { openReport } from './support/steps/reports';
import {
  errorsIn,
  readBackEnd,
  readClosureReport,
  readInvoice,
  readKitchenBoard,
  readSalesReport,
  readSoldPortions,
} from './wholeDay/books';
import {
  barSellsOffline,
  counterIsKilled,
  memberVisit,
  openUp,
  qrOrderWithVoucher,
  refundsAndInvoice,
  voidMergeAndSplit,
} from './wholeDay/chapters';
import { closeTill } from './wholeDay/closing';
import { addUp, readReceipts } from './wholeDay/receipts';
import { FLOAT, MEMBER, openRestaurant, PRINTERS, TOP_UP } from './wholeDay/restaurant';

const NO_NETWORK = /Failed to fetch|OFFLINE/;

test('a whole day on two tills and a kitchen screen adds up to the cent', { timeout: 600_000 }, async () => {
  const restaurant = await openRestaurant();
  await openUp(restaurant);
  await voidMergeAndSplit(restaurant);
  await qrOrderWithVoucher(restaurant);
  await memberVisit(restaurant);
  await barSellsOffline(restaurant);
  await counterIsKilled(restaurant);
  await refundsAndInvoice(restaurant);
  // Taken apart only after the chapters, because `counterIsKilled` puts a new terminal in
  // `restaurant.counter`.
  const { world, counter, bar, kitchen } = restaurant;

  const receipts = () => readReceipts(world, PRINTERS.counter, PRINTERS.bar);
  // The methods add up to the total. CASH is 10.00 from the bar's mixed payment and 24.25 from the
  // split bill; the 45.00 cash bill was refunded and cancels out.
  await eventually(receipts).toEqual({
    total: 21_350,
    takings: { CASH: 3425, CREDITCARD: 5080, DEBITCARD: 1425, FIUUDUITNOWQR: 3940, CREDIT: 4500, GRABFOOD: 2980 },
  });
  const { total, takings } = receipts();

  const tills = [
    { page: counter.page, printer: PRINTERS.counter, topUps: TOP_UP.paid },
    { page: bar.page, printer: PRINTERS.bar, topUps: 0 },
  ];
  await Promise.all(
    tills.map(async ({ page, printer, topUps }) => {
      // Top-ups are cash in the drawer but no sale, so the receipts' takings lack them. `addUp`
      // merges 'Cash' into CASH.
      const taken = addUp([...Object.entries(readReceipts(world, printer).takings), ['Cash', topUps]]);
      // For the counter 200.00 + 24.25 - 45.00 + 100.00 = 279.25, for the bar 200.00 + 45.00 +
      // 10.00 = 255.00. The refund lowers the counter's drawer, although the bar made the sale.
      const expectedCash = FLOAT + taken.CASH!;
      await closeTill(page, { ...taken, CASH: expectedCash });
      await eventually(() => readClosureReport(world, printer)).toEqual({ expectedCash, takings: taken });
    }),
  );
  const balanced = { status: 'closed', variance: 0 };
  await eventually(() => world.rows(world.demo, 'till_sessions')).toMatchObject([balanced, balanced]);

  // Refunded bills are left out of `total` and shown apart: 43.85 from table 6 and 45.00 from the
  // bar.
  const day = { total, takings, refunded: 4385 + 4500, openBills: 0 };
  await eventually(() => readBackEnd(world)).toEqual(day);
  for (const { page } of tills) {
    await openTab(page, 'Reports');
    const report = await openReport(page, 'Sales Report');
    await eventually(() => readSalesReport(report)).toEqual(day);
  }

  await eventually(world.gatewayPayments).toMatchObject([
    { state: 'paid', amount: takings.FIUUDUITNOWQR, refunded: 0 },
    { state: 'paid', amount: 4385, refunded: 4385 },
  ]);
  const { FIUUDUITNOWQR } = takings;
  expect(readInvoice(counter.folder)).toEqual({ total: FIUUDUITNOWQR, takings: { FIUUDUITNOWQR } });
  expect(world.rows(world.demo, 'voucher_redemption', { campaignType: 'discount' })).toHaveLength(1);

  // 150.00 + 100.00 + 10.00 - 45.00 = 215.00.
  const memberCredit = MEMBER.credit + TOP_UP.paid + TOP_UP.bonus - takings.CREDIT!;
  await eventually(() => world.rows(world.demo, 'membership', { name: MEMBER.name })).toMatchObject([{ memberCredit }]);
  await openProfile(counter.page, MEMBER.name);
  await sees(counter.page, new RegExp(`${(memberCredit / 100).toFixed(2)}$`));

  // Refunded dishes stay in, as they were cooked. Granola was ordered five times and voided once,
  // at table 3.
  const cooked = { AVOCADOTOAST: 5, GRANOLABOWL: 4, SHAKSHUKA: 3, NASILEMAK: 2 };
  await eventually(() => readKitchenBoard(kitchen.page)).toEqual({ cooked, voided: { GRANOLABOWL: 1 } });
  await eventually(() => readSoldPortions(world)).toEqual(cooked);
  // Orders go to the kitchen screen, so paper may carry nothing but voids and merges.
  expect(world.papers('Kitchen').filter((docket) => !/--(VOIDED|MERGE TABLE)--/.test(docket))).toEqual([]);

  expect([counter, kitchen].flatMap(({ readLog }) => errorsIn(readLog()))).toEqual([]);
  // The bar was cut off for a while, so network errors are expected there and nowhere else.
  expect(errorsIn(bar.readLog()).filter((error) => !NO_NETWORK.test(error))).toEqual([]);
});
