/*
 * Reads the day's figures back from closure paper, sales report, invoice PDF, back end and kitchen
 * board, and brings them into shapes that can be compared directly. Money is in cents, and names
 * pass through `addUp`, which unifies their spelling and drops zero sums. Several readers give
 * empty or undefined figures while their source is not ready, so callers can poll them.
 */
import fs from 'node:fs';
import path from 'node:path';
import type { Standins } from '@standins/index';
import { pdfWords } from '@tests/support/pdfTexts';
import { figuresOf } from '@tests/support/steps/reports';
import type { Locator, Page } from 'playwright-core';
import { sum } from '@/core/numbers';
import { addUp, cents } from './receipts';

// The day as each of its other witnesses tells it.

const DETAILS_OF_A_METHOD = /^(Taken|Given back|Entered|Variance)$/;

/**
 * Before the report is printed this gives 0 and no takings, which a polling caller sees as a
 * mismatch and tries again.
 */
export function readClosureReport(world: Standins, printer: string) {
  const paper = world.papers(printer).find((text) => text.includes('Till Closure Report')) ?? '';
  // The block between the two headings. The `s` flag lets the dot run across lines.
  const methods = /Payment methods -+\n(.*?)\n *-+ Sales/s.exec(paper)?.[1] ?? '';
  // A row is a name and an amount such as -RM45.00, which `cents` turns into -4500. The detail
  // rows below a method match too, and are filtered out by name afterwards.
  const rows = [...methods.matchAll(/^ *(.+?) +(-?RM[\d,.]+) *$/gm)].map(
    ([, name, amount]) => [name!, cents(amount)] as const,
  );
  return {
    expectedCash: cents(/Expected cash +(\S+)/.exec(paper)?.[1]),
    takings: addUp(rows.filter(([name]) => !DETAILS_OF_A_METHOD.test(name))),
  };
}

export async function readSalesReport(report: Locator) {
  const rows = (await figuresOf(report))
    .map((row) => row.split(' | '))
    .map(([name, amount]) => [name!, cents(amount)] as const);
  // A label that is not there gives -1, and `figure` then gives undefined instead of a wrong
  // number.
  const placeOf = (label: string) => rows.findIndex(([name]) => name === label);
  const figure = (label: string) => rows[placeOf(label)]?.[1];
  return {
    total: figure('Total Sales'),
    // The methods follow the two taxes.
    takings: addUp(rows.slice(placeOf('Total Tax') + 3, placeOf('Total Collected'))),
    refunded: figure('Refunded Amount'),
    openBills: figure('Pending Bills'),
  };
}

/** The one invoice that the terminal in this data folder has drawn, for a bill with one payment. */
export function readInvoice(folder: string) {
  const invoices = path.join(folder, 'files', 'caches', 'invoices');
  const words = fs.readdirSync(invoices).flatMap((file) => pdfWords(fs.readFileSync(path.join(invoices, file))));
  const after = (label: string) => words.slice(words.indexOf(label) + 1);
  // The two entries after 'Payment' are taken as method and amount, hence the limit to one
  // payment.
  const [method = '', paid] = after('Payment');
  return { total: cents(after('Grand Total')[0]), takings: addUp([[method, cents(paid)]]) };
}

export function readBackEnd(world: Standins) {
  const bills = (status: string) => world.rows(world.demo, 'transactions', { status });
  const totalOf = (status: string) => sum(bills(status).map((bill) => bill.grand_total_amount ?? 0));
  // Payments hold what was handed over, so change is taken off as negative cash: 50.00 given with
  // 5.00 back counts as 45.00.
  const payments = bills('Paid').flatMap(({ payment_details, changeAmt }) => [
    ...(payment_details ?? []).map((text) => {
      const { payMethodName, payAmt } = JSON.parse(text) as { payMethodName: string; payAmt: number };
      return [payMethodName, payAmt] as const;
    }),
    ['Cash', -(changeAmt ?? 0)] as const,
  ]);
  return {
    total: totalOf('Paid'),
    takings: addUp(payments),
    refunded: totalOf('Refunded'),
    openBills: bills('Unpaid').length,
  };
}

/** Portions, added up by dish as takings are by method. */
export async function readKitchenBoard(board: Page) {
  const lines = await board.getByRole('article').getByRole('checkbox').allInnerTexts();
  // The first line of a checkbox text is the quantity and the second the dish. `cents` merely
  // pulls out the digits here; nothing is money.
  const portionsOf = (texts: string[]) =>
    addUp(texts.map((text) => text.split('\n')).map(([qty, dish]) => [dish!, cents(qty)] as const));
  const isVoid = (text: string) => text.endsWith('VOID');
  return { cooked: portionsOf(lines.filter((text) => !isVoid(text))), voided: portionsOf(lines.filter(isVoid)) };
}

/**
 * Refunded lines count as well, because the kitchen made them. That keeps the result equal to the
 * board's cooked portions.
 */
export function readSoldPortions(world: Standins) {
  const lines = ['Paid', 'Refunded'].flatMap((status) => world.rows(world.demo, 'transaction_items', { status }));
  return addUp(lines.map(({ item_name, quantity }) => [String(item_name), Number(quantity)] as const));
}

export const errorsIn = (log: string) => log.split('\n').filter((line) => line.includes('[error]'));
