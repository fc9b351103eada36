/*
 * Runs the real program on a prepared terminal's folder and harms its files in three ways: zeroed
 * pages, a deleted database and a storage folder moved away. Each harm must bring its own message,
 * and the steps build on each other, since the same folder is used throughout.
 */
import fs from 'node:fs';
import path from 'node:path';
import { order, pay, setUpCafe } from '@tests/support/cafe';
import { startProgram } from '@tests/support/program';
import { openSignedInTerminal, settingsFor, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { PAGE_BYTES } from '@/core/database/engine/treePages';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';

function zeroPagesWith(file: string, text: string): void {
  const bytes = fs.readFileSync(file);
  for (let offset = 0; offset < bytes.length; offset += PAGE_BYTES) {
    // subarray shares memory with bytes, so filling the page changes what is written back. Text
    // that straddles two pages is not found.
    const page = bytes.subarray(offset, offset + PAGE_BYTES);
    if (page.includes(text)) page.fill(0);
  }
  fs.writeFileSync(file, bytes);
}

test('damage met while running, a file that is gone and a state that cannot be saved are each told', async () => {
  const world = await startTestStandins();
  world.update(world.demo, 'outlets', {}, { isEnableOperator: false });
  const terminal = await openSignedInTerminal(world);
  setUpCafe(terminal);
  order(terminal, 1, { itemId: 'tea', qty: 1 });
  // This bill is paid just before the terminal closes; its id is used later to see whether it
  // still reaches the server.
  const { id: unsentId } = pay(terminal);
  await terminal.close();
  const { folder, paths } = terminal.shell;
  const file = path.join(paths.realm, DATABASE_FILE_NAME);
  const start = async () => {
    const program = await startProgram({ folder, env: settingsFor(world) });
    onTestFinished(program.dispose);
    return program;
  };

  // The start does not read the menu; the warm-up does, a moment later.
  zeroPagesWith(file, 'Fried Rice');
  const damaged = await start();
  await damaged.page.getByRole('button', { name: 'Start with new data' }).click();
  // Confirming replaces the page, so the later steps must use the returned one.
  const renewed = await damaged.replacePage((old) => old.getByRole('button', { name: 'Confirm' }).click());
  await renewed.getByRole('button', { name: 'Enter POS' }).click();
  await renewed.getByRole('button', { name: 'Settings', exact: true }).waitFor();
  // Starting with new data must not lose the unsent bill: it has to arrive, and exactly once.
  await expect.poll(() => world.rows(world.demo, 'transactions', { transaction_id: unsentId })).toHaveLength(1);
  expect(damaged.readLog()).toContain('malformed');
  // The log must tell a damaged file from a missing one; the second start below expects the
  // opposite text.
  expect(damaged.readLog()).not.toContain('empty or gone');
  expect(fs.readdirSync(paths.realm).filter((name) => /^taken-over-set-aside-.*realm$/.test(name))).toHaveLength(1);
  await damaged.closeWindow();

  fs.unlinkSync(file);
  // A cart holding a null item is valid JSON but not a usable state, so this start has two losses
  // to report.
  await terminal.storage.setItem('store:cartList', '{"cartItems":[null],"transactionId":""}');
  const emptied = await start();
  await emptied.page.getByText('The data on this terminal was missing').waitFor();
  await emptied.page.getByText("Some of this terminal's settings were damaged").waitFor();
  await emptied.page.getByRole('button', { name: 'Enter POS' }).waitFor();
  expect(emptied.readLog()).toContain('empty or gone');

  const storage = path.join(folder, 'storage');
  // With its folder renamed, the running program has nowhere to save until the name is restored.
  fs.renameSync(storage, `${storage} away`);
  await emptied.page.getByRole('button', { name: 'Enter POS' }).click();
  await emptied.page.getByText('This terminal cannot save its state').waitFor();
  fs.renameSync(`${storage} away`, storage);
  // Reads the saved state from disk, so a false here shows that saving has resumed after the
  // folder came back.
  const isSyncDue = async () => JSON.parse((await terminal.storage.getItem('store:outletAuth'))!).newLogin;
  await expect.poll(isSyncDue, { timeout: 30_000 }).toBe(false);
});
