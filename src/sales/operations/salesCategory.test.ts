/*
 * Runs the sales category choice against a test terminal while categories come and go, and follows
 * both the category selected in the store and the titles of the notices shown. The choice starts
 * before the test's categories are set up, so it has to react to later changes.
 */
import { setUpCafe, TAXED } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { onNotice } from '@/core/notices';
import { SET_SALES_CATEGORY } from '@/core/store';
import { startSalesCategoryChoice } from './salesCategory';

test('a category that the company has is always selected, and a choice stands for as long as it exists', async () => {
  const terminal = await createTestTerminal();
  const { db, store } = terminal;
  const selected = () => store.getState().generalState;
  const told: string[] = [];
  onTestFinished(onNotice(({ title }) => told.push(title)));
  onTestFinished(startSalesCategoryChoice(terminal));

  // As in the shared schema, where number 1 is some other company's.
  setUpCafe(terminal);
  const takeaway = db.get('SalesCategoryV2', 1)!;
  db.write((tx) => tx.delete('SalesCategoryV2', 1));
  await expect.poll(selected).toEqual({ salesCategoryId: TAXED, salesCategoryName: 'Dine In' });

  db.write((tx) => tx.create('SalesCategoryV2', { ...takeaway, categoryID: 7 }));
  store.dispatch(SET_SALES_CATEGORY({ salesCategoryId: 7, salesCategoryName: 'Takeaway' }));
  // The dispatch alone satisfies the next check, so queued microtasks get a turn before it.
  await Promise.resolve();
  expect(selected().salesCategoryId).toBe(7);
  // A notice needs a named category that is gone; filling an empty choice gives none.
  expect(told).toEqual([]);

  db.write((tx) => tx.delete('SalesCategoryV2', 7));
  await expect.poll(selected).toMatchObject({ salesCategoryId: TAXED });
  expect(told).toEqual([expect.stringMatching(/"Takeaway" is no longer offered.*"Dine In"/)]);
});
