import fs from 'node:fs';
import path from 'node:path';
import { order, setUpCafe } from '@tests/support/cafe';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { createTestTerminal, signIn, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import { createSerialRunner } from '@/core/serialRunner';
import { loginOutlet } from './outletLogin';
import { logoutOutlet, matchAccountToRecords } from './outletLogout';

/** Copies the data folder before each write to the storage: every copy is what some crash would have left. */
function recordCrashes({ shell }: TestTerminal): string[] {
  const [root, turns, folders] = [temporaryFolder(), createSerialRunner(), [] as string[]];
  // Kept before the two methods are replaced below, since the wrappers would otherwise call
  // themselves.
  const { setItem, removeItem } = shell.storage;
  const afterCopy = (write: () => Promise<void>) =>
    turns.run(() => {
      // The count so far names the copy, so the first is 0 and the next 1. Counting, copying and
      // writing share one turn, or two writes could claim the same number.
      const folder = path.join(root, String(folders.length));
      fs.cpSync(shell.folder, folder, { recursive: true });
      folders.push(folder);
      return write();
    });
  shell.storage.setItem = (key, value) => afterCopy(() => setItem(key, value));
  shell.storage.removeItem = (key) => afterCopy(() => removeItem(key));
  return folders;
}

test('wherever a logout or the next sign-in is cut off, the unsent bill stays and nothing is half done', async () => {
  const world = await startTestStandins();
  const company = world.addCompany();
  const credentials = { username: company.email, password: company.password };
  const terminal = await createTestTerminal({ world });
  await signIn(terminal, company);
  setUpCafe(terminal);
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  // With both uploads refused, the bill and its line stay unsent and the logout has something to
  // keep.
  world.addFault({ path: '/rest/v1/transactions', kind: 'status', status: 400 });
  world.addFault({ path: '/rest/v1/transaction_items', kind: 'status', status: 400 });
  await terminal.persistence.flush();

  const crashes = recordCrashes(terminal);
  await logoutOutlet(terminal);
  await loginOutlet(terminal, credentials);
  await terminal.close();

  const outcomes = new Set<string>();
  for (const folder of crashes) {
    const restarted = await createTestTerminal({ world, folder });
    await matchAccountToRecords(restarted);
    const { outletAuth, generalSetting } = restarted.store.getState();
    const account = !outletAuth.outletToken ? 'signed out' : outletAuth.newLogin ? 'first sync due' : 'selling';
    const hasMenu = restarted.db.query('ItemV2').exists();
    outcomes.add(
      `${account}, ${hasMenu ? 'whole' : 'emptied'}, ${generalSetting.selectedOutlet_id ? 'an' : 'no'} outlet`,
    );

    if (account === 'signed out') await loginOutlet(restarted, credentials);
    expect(restarted.db.query('TransItemV2').where('transactionId == $0', billId).count(), folder).toBe(1);
    expect(restarted.db.query('TransactionV2').keys(), folder).toEqual([billId]);
    await restarted.close();
  }
  // A set keeps the order of first insertion, so this also checks the order in which the states
  // first appear.
  expect([...outcomes]).toEqual([
    'selling, whole, an outlet',
    'signed out, emptied, no outlet',
    'first sync due, emptied, no outlet',
  ]);
}, 60_000);
