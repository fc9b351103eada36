/*
 * Sells a small bill, takes the database file's bytes and replays a start on copies of it, with a
 * different page filled with zeros each time. The outcomes are gathered in a set, so the final
 * check asks which kinds of ending occur, not how often.
 */
import fs from 'node:fs';
import path from 'node:path';
import { order, pay, setUpCafe } from '@tests/support/cafe';
import { databaseOptionsFor } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import { DatabaseOpenError, openDatabase } from '@/core/database';
import { PAGE_BYTES } from '@/core/database/engine/treePages';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { createAppStore } from '@/core/store';
import { cleanStart } from '@/sales/operations/cleanStart';

test('with any one page zeroed, a terminal either sells or knows that its database is damaged', async () => {
  const sound = await createTestTerminal();
  setUpCafe(sound);
  order(sound, 1, { itemId: 'cake', qty: 1 });
  pay(sound);
  await sound.close();
  const bytes = fs.readFileSync(path.join(sound.shell.paths.realm, DATABASE_FILE_NAME));

  async function startAndSell(folder: string): Promise<string> {
    const db = await openDatabase(databaseOptionsFor(folder)).catch((error: Error) => error);
    // A refusal to open counts as an answer; an error of another class returns its message, which
    // then fails the last check.
    if (db instanceof Error) return db instanceof DatabaseOpenError ? 'does not open' : db.message;
    const terminal = { ...sound, db, store: createAppStore(sound.store.getState()) };
    try {
      cleanStart(terminal);
      order(terminal, 2, { itemId: 'rice', qty: 2 });
      const { status } = pay(terminal);
      // A sale that goes through on a database known to be damaged still counts as damaged.
      return db.isDamaged ? 'damaged' : status;
    } catch (error) {
      return db.isDamaged ? 'damaged' : String(error);
    } finally {
      db.close();
    }
  }

  const outcomes = new Set<string>();
  for (let offset = 0; offset < bytes.length; offset += PAGE_BYTES) {
    const folder = temporaryFolder();
    // Buffer.from copies the bytes, so the zeros of one round do not carry over to the next.
    fs.writeFileSync(path.join(folder, DATABASE_FILE_NAME), Buffer.from(bytes).fill(0, offset, offset + PAGE_BYTES));
    outcomes.add(await startAndSell(folder));
    await fs.promises.rm(folder, { recursive: true });
  }
  // Each of the three endings must occur at least once. Capitals sort first, hence Paid leads.
  expect([...outcomes].sort()).toEqual(['Paid', 'damaged', 'does not open']);
}, 120_000);
