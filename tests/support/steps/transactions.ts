/*
 * Finds past bills in the transactions list, by search or by day, and works on the one that is
 * opened. The refund and payment correction steps start from the visible bill detail, so a bill
 * has to be open before them.
 */
import type { Page } from 'playwright-core';
import { field, tap } from './anyScreen';

export const salesList = (page: Page) => page.getByRole('list', { name: 'Transactions', exact: true });

/** Each row that is drawn, as "#A1-0000001" or "#A1-0000001 Refunded". */
export const listedBills = async (page: Page) =>
  (await salesList(page).getByRole('button').allInnerTexts()).map((text) => text.split('\n').slice(0, -1).join(' '));

export const listedDays = (page: Page) => salesList(page).getByRole('heading').allTextContents();

/**
 * Only visible articles count, because a screen that is being left can still be in the page.
 */
export const billDetail = (page: Page) => page.getByRole('article').filter({ visible: true });

/**
 * The space after the number ends it, so "#A1-0000001" does not also match "#A1-00000012".
 */
export const openBill = (page: Page, receiptNo: string) => tap(salesList(page), new RegExp(`^${receiptNo} `));

export async function searchBills(page: Page, text: string): Promise<void> {
  await tap(page, 'Search');
  await page.getByRole('textbox', { name: 'Search' }).fill(text);
}

/** The day as "2026-12-21". */
export async function filterByDay(page: Page, day: string): Promise<void> {
  await tap(page, 'Filter');
  await field(page, 'Date').fill(day);
  await tap(page.getByRole('dialog'), 'Confirm');
}

export const refundDialog = (page: Page) => page.getByRole('dialog', { name: 'Refund Remarks' });

/** From the bill's detail to just before the last Confirm. */
export async function beginRefund(page: Page, reason: string): Promise<void> {
  await tap(billDetail(page), 'Refund');
  await tap(page.getByRole('dialog'), 'Confirm');
  // Stops with the reason checked, so a test can look at `refundDialog` before it confirms.
  await refundDialog(page).getByRole('radio', { name: reason }).check();
}

export async function correctPaymentTo(page: Page, method: string): Promise<void> {
  await tap(billDetail(page), 'Bill Adjustment');
  await tap(page.getByRole('dialog'), 'Confirm');
  // The dialog is asked for by name here, so the method is not tapped in the confirmation that
  // came before.
  await tap(page.getByRole('dialog', { name: 'Bill Adjustment' }), method, 'Confirm');
}
