import fs from 'node:fs';
import path from 'node:path';
import { order, pay, setUpCafe } from '@tests/support/cafe';
import {
  createTestTerminal,
  openSignedInTerminal,
  startTestStandins,
  type TestTerminal,
} from '@tests/support/terminal';
import { expect, test, vi } from 'vitest';
import { setDatabaseAside } from '@/core/database';
import { PAGE_BYTES } from '@/core/database/engine/treePages';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { matchAccountToRecords } from './outletLogout';
import { takeOverSetAside } from './setAsideRecords';

/** As after a fault of the disk. Spares the file's first page, without which nothing opens. */
function zeroPagesWith(file: string, text: string): void {
  const bytes = fs.readFileSync(file);
  for (let offset = PAGE_BYTES; offset < bytes.length; offset += PAGE_BYTES) {
    const page = bytes.subarray(offset, offset + PAGE_BYTES);
    if (page.includes(text)) page.fill(0);
  }
  fs.writeFileSync(file, bytes);
}

test.each([
  ['healthy', ''],
  ['damaged in its menu', 'Fish by Weight'],
])('the unsent sales of a %s database that was set aside arrive, once', async (_state, damagedText) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const world = await startTestStandins();
  const company = world.addCompany();
  const terminal = await openSignedInTerminal(world, company);
  await matchAccountToRecords(terminal);
  setUpCafe(terminal);
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  const bill = pay(terminal);
  await terminal.close();
  const { folder, databaseFiles, paths } = terminal.shell;
  if (damagedText) zeroPagesWith(path.join(paths.realm, DATABASE_FILE_NAME), damagedText);
  setDatabaseAside(databaseFiles);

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
  expect(await takeOverSetAside(first, first.shell)).toBe(1);
  await pushUnsyncedDataSupabase(first);
  rename.mockRestore();
  await first.close();

  const second = await start();
  expect(await takeOverSetAside(second, second.shell)).toBe(0);
  expect(second.db.get('TransactionV2', bill.id)).toMatchObject({ status: 'Paid', synced: true });
  expect(world.rows(company, 'transactions')).toMatchObject([{ transaction_id: bill.id, status: 'Paid' }]);
  expect(world.rows(company, 'transaction_items')).toHaveLength(1);
  expect(fs.readdirSync(paths.realm).filter((name) => name.startsWith('set-aside'))).toEqual([]);
  expect(second.db.query('TakenOverFile').exists()).toBe(false);
});
