/*
 * Checks that unsent sales survive when a terminal's database is set aside, be it whole, damaged
 * or unreadable. The tests sell on one terminal, close it, set its file aside and open another
 * terminal on the same folder, where takeOverSetAside brings the records over. The file is touched
 * only after the close, so that no open database writes over the damage. What counts is the losses
 * that are reported and, where the sales are pushed afterwards, the rows that reach the back end.
 */
import fs from 'node:fs';
import path from 'node:path';
import { order, pay, setUpCafe } from '@tests/support/cafe';
import {
  createTestTerminal,
  openSignedInTerminal,
  startTestStandins,
  type TestTerminal,
} from '@tests/support/terminal';
import { expect, onTestFinished, test, vi } from 'vitest';
import { setDatabaseAside, transItemsOf } from '@/core/database';
import { PAGE_BYTES } from '@/core/database/engine/treePages';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { type Notice, onNotice } from '@/core/notices';
import { SET_NEW_LOGIN } from '@/core/store';
import { i18n } from '@/resources/texts';
import { currentOwnerId } from '@/sync/operations/foundations/companyScope';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { wordLosses } from '../rules/wordLosses';
import { closeRecords } from './keptRecords';
import { loginOutlet } from './outletLogin';
import { matchAccountToRecords } from './outletLogout';
import { takeOverSetAside } from './setAsideRecords';

async function openSellingTerminal() {
  const world = await startTestStandins();
  const company = world.addCompany();
  const terminal = await openSignedInTerminal(world, company);
  await matchAccountToRecords(terminal);
  setUpCafe(terminal);
  return { world, company, terminal };
}

/** As after a fault of the disk. Spares the file's first page, without which nothing opens. */
function zeroPagesWith(file: string, text: string): void {
  const bytes = fs.readFileSync(file);
  for (let offset = PAGE_BYTES; offset < bytes.length; offset += PAGE_BYTES) {
    // subarray shares its memory with bytes, so filling the page changes what is written back at
    // the end. A copy would leave the file as it was.
    const page = bytes.subarray(offset, offset + PAGE_BYTES);
    // The whole page goes, and with it other records that happen to lie there. The tests below
    // therefore put bounds on the losses or derive them, instead of expecting exactly one.
    if (page.includes(text)) page.fill(0);
  }
  fs.writeFileSync(file, bytes);
}

// The expected result is the same for all three states: neither the lost menu nor the missing last
// page may cost the sale.
test.each([
  ['healthy', () => {}],
  ['damaged in its menu', (file: string) => zeroPagesWith(file, 'Fish by Weight')],
  ['cut off at the end', (file: string) => fs.truncateSync(file, fs.statSync(file).size - PAGE_BYTES)],
])('the unsent sales of a %s database that was set aside arrive, once', async (_state, damage) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { world, company, terminal } = await openSellingTerminal();
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  const bill = pay(terminal);
  await terminal.close();
  const { folder, databaseFiles, paths } = terminal.shell;
  damage(path.join(paths.realm, DATABASE_FILE_NAME));
  setDatabaseAside(databaseFiles);

  // Stands for a restart of the program: a new terminal on the same folder, which meets whatever
  // files the last one left.
  const start = async (): Promise<TestTerminal> => {
    const next = await createTestTerminal({ world, folder });
    await matchAccountToRecords(next);
    return next;
  };
  // The file cannot be renamed at first, so it is met again.
  const first = await start();
  const rename = vi.spyOn(first.shell.databaseFiles, 'rename').mockImplementation(() => {
    throw new Error('EIO');
  });
  // The records are adopted before the rename, so the sale is counted although the rename throws.
  // isUnreadable stays false, because an error sets it only while newLogin is set.
  expect(await takeOverSetAside(first, first.shell)).toEqual({
    sales: 1,
    isUnreadable: false,
    incomplete: [],
    lostDishes: [],
  });
  await pushUnsyncedDataSupabase(first);
  rename.mockRestore();
  await first.close();

  const second = await start();
  // A file whose name is in TakenOverFile is not opened again but only renamed, so the sale is not
  // counted a second time.
  expect(await takeOverSetAside(second, second.shell)).toMatchObject({ sales: 0 });
  expect(second.db.get('TransactionV2', bill.id)).toMatchObject({ status: 'Paid', synced: true });
  expect(world.rows(company, 'transactions')).toMatchObject([{ transaction_id: bill.id, status: 'Paid' }]);
  // A second upload of the same sale would show here as a second row.
  expect(world.rows(company, 'transaction_items')).toHaveLength(1);
  expect(fs.readdirSync(paths.realm).filter((name) => name.startsWith('set-aside'))).toEqual([]);
  // The entry is deleted only after the last rename, so its absence shows that the takeover ran to
  // its end.
  expect(second.db.query('TakenOverFile').exists()).toBe(false);
});

test('bills whose dishes are partly lost arrive with what they came to, and are named', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { world, company, terminal } = await openSellingTerminal();
  // Each bill has its own remark on the tea, so that the damage can be aimed at the dishes of one
  // bill. Sixty bills are enough to spread the dishes over several pages.
  const bills = Array.from({ length: 60 }, (_, index) => {
    order(terminal, 1, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1, noteRemarks: `candle ${index}` });
    return pay(terminal);
  });
  await terminal.close();
  const { folder, databaseFiles, paths } = terminal.shell;
  zeroPagesWith(path.join(paths.realm, DATABASE_FILE_NAME), 'candle 30');
  setDatabaseAside(databaseFiles);

  const next = await createTestTerminal({ world, folder });
  await matchAccountToRecords(next);
  const { sales, incomplete } = await takeOverSetAside(next, next.shell);
  // Only dishes were hit, so no bill may be missing.
  expect(sales).toBe(60);
  expect(incomplete).toContain(bills[30]?.receiptNo);
  // Bill 30 surely lacks a dish and its neighbours on the page may too, but one lost page must not
  // make the bulk of the bills incomplete.
  expect(incomplete.length).toBeLessThan(40);
  await pushUnsyncedDataSupabase(next);
  const rows = world.rows(company, 'transactions');
  // All bills have the same dishes and so the same total, which is why the order of the rows does
  // not matter. A total summed anew from the dishes that are left would come out lower.
  expect(rows.map((row) => row.grand_total_amount).toSorted()).toEqual(bills.map((bill) => bill.grandTotal));
});

test('dishes whose bill is lost are named and left out, and the next push goes through', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { world, company, terminal } = await openSellingTerminal();
  const bills = Array.from({ length: 60 }, (_, index) => {
    order(terminal, 1, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 2 });
    const { id } = pay(terminal);
    // Here the text is put on the bill and not on a dish, so the zeroed page takes bills away and
    // leaves their dishes without one.
    return terminal.db.write((tx) => tx.update('TransactionV2', id, { transactionRemark: `window ${index}` }));
  });
  await terminal.close();
  const { folder, databaseFiles, paths } = terminal.shell;
  zeroPagesWith(path.join(paths.realm, DATABASE_FILE_NAME), 'window 30');
  setDatabaseAside(databaseFiles);

  const next = await createTestTerminal({ world, folder });
  await matchAccountToRecords(next);
  const { sales, ...losses } = await takeOverSetAside(next, next.shell);
  const lost = bills.length - sales;
  expect(lost).toBeGreaterThan(0);
  // Each lost bill had one rice and two teas: with 3 bills lost, the text ends in "3 × Fried Rice,
  // 6 × Tea".
  expect(wordLosses(losses, i18n.t)).toMatch(new RegExp(`: ${lost} × Fried Rice, ${2 * lost} × Tea$`));
  await pushUnsyncedDataSupabase(next);
  expect(world.rows(company, 'transactions')).toHaveLength(sales);
  // Two rows per bill, one for each dish whatever its quantity. Dishes without a bill would push
  // the count above that.
  expect(world.rows(company, 'transaction_items')).toHaveLength(2 * sales);
});

test('a database that gives nothing back is told of once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { world, terminal } = await openSellingTerminal();
  await terminal.close();
  const { folder, databaseFiles, paths } = terminal.shell;
  fs.writeFileSync(path.join(paths.realm, DATABASE_FILE_NAME), 'x'.repeat(PAGE_BYTES));
  setDatabaseAside(databaseFiles);
  const next = await createTestTerminal({ world, folder });
  // Opening fails before the rename, so the same file is met in both rounds. Only newLogin
  // differs, and it alone decides whether the user is told.
  for (const isFirstSyncDue of [true, false]) {
    next.store.dispatch(SET_NEW_LOGIN({ newLogin: isFirstSyncDue }));
    expect(await takeOverSetAside(next, next.shell)).toMatchObject({ sales: 0, isUnreadable: isFirstSyncDue });
  }
});

test('sales that a logout kept outlast damage that the next sign-in meets, and those that lack dishes are named', async () => {
  const { world, company, terminal } = await openSellingTerminal();
  const [whole, damaged] = [1, 2].map((number) => {
    order(terminal, number, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1 });
    return pay(terminal);
  });
  // The first dish of the second bill is the one to go missing.
  const [lost] = transItemsOf(terminal.db, damaged!.id).keys();
  closeRecords(terminal.db, currentOwnerId(terminal.store.getState()));
  // After closeRecords the sales lie in ParkedRecord, where an entry's id contains that of its
  // record. This takes out the one dish and leaves its bill.
  terminal.db.write((tx) => tx.deleteAll(tx.query('ParkedRecord').where('id CONTAINS $0', lost)));
  await terminal.close();
  setDatabaseAside(terminal.shell.databaseFiles);

  const next = await createTestTerminal({ world, folder: terminal.shell.folder });
  await takeOverSetAside(next, next.shell);
  const notices: Notice[] = [];
  // Listening has to start before the sign-in, which is what raises the notice.
  onTestFinished(onNotice((notice) => notices.push(notice)));
  await loginOutlet(next, { username: company.email, password: company.password });
  expect(next.db.query('TransactionV2').keys()).toEqual([whole!.id, damaged!.id]);
  // The list must match in length too: one notice, naming the damaged bill and not the whole one.
  expect(notices).toMatchObject([{ title: expect.stringMatching(new RegExp(`: ${damaged!.receiptNo}$`)) }]);
});
