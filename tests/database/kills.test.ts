/*
 * Kills a writer at random moments and checks that the database it leaves holds the writes it had
 * reported. One test kills a bare Node process, the other the page, browser or shell of the real
 * program. Both keep one folder through their rounds, so each new writer starts from what the last
 * kill left behind.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { createDatabaseFiles } from '@app/databaseFiles';
import { databaseOptionsFor } from '@tests/support/database';
import { startProgram } from '@tests/support/program';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished } from 'vitest';
import { openDatabase } from '@/core/database';
import { Connection } from '@/core/database/engine/connection';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { damageIn, TALLY_FILE } from './endlessSelling';

/** Run with KELVORA_TEST_KILLS=300 after a change to the file layer or the link. */
const KILLS = Number(process.env.KELVORA_TEST_KILLS ?? 5);
/**
 * Grows with the rounds: five kills give 60,000 + 5 × 15,000 = 135,000 ms.
 */
const timeout = 60_000 + KILLS * 15_000;

const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 60_000, interval: 5 });
/**
 * The tally's size in bytes is the count; before the first write there is no file, which reads as
 * 0.
 */
const returnedWrites = (folder: string) =>
  fs.statSync(path.join(folder, TALLY_FILE), { throwIfNoEntry: false })?.size ?? 0;

async function someMomentOfSelling(folder: string): Promise<void> {
  const before = returnedWrites(folder);
  // Waiting for growth ensures that the kill meets a writer at work, not one still starting.
  await eventually(() => returnedWrites(folder)).toBeGreaterThan(before);
  await sleep(Math.random() * 120);
}

/** Examines a copy, so that recovering the file itself is left to the next writer. */
async function expectWhole(folder: string): Promise<void> {
  const copy = temporaryFolder();
  fs.cpSync(folder, copy, { recursive: true });
  const db = await openDatabase(databaseOptionsFor(copy));
  expect(damageIn(db, returnedWrites(copy))).toEqual([]);
  db.close();
  const connection = await Connection.open(createDatabaseFiles(copy), DATABASE_FILE_NAME);
  expect(connection.value('PRAGMA integrity_check')).toBe('ok');
  connection.close();
  await fs.promises.rm(copy, { recursive: true });
}

it('keeps every write that returned, and no half one, when its process is killed', { timeout }, async () => {
  const folder = temporaryFolder();
  for (let kill = 0; kill < KILLS; kill++) {
    const args = ['--import', 'tsx', 'tests/database/sellingProcess.ts', folder];
    const child = spawn(process.execPath, args, { stdio: 'inherit' });
    const exited = once(child, 'exit');
    // The kill sits in finally so that a wait that times out leaves no process behind.
    await someMomentOfSelling(folder).finally(() => child.kill('SIGKILL'));
    // The folder is copied next, so the writer must have ended first.
    await exited;
    await expectWhole(folder);
  }
});

it('does so too when the page, the browser or the shell is killed', { timeout }, async () => {
  const options = { entry: 'tests/database/sellingPage.ts', folder: temporaryFolder() };
  const folder = path.join(options.folder, 'realm');
  // Taken in turn: round 3 kills the shell, and the sixth entry is reached only with six kills or
  // more.
  const victims = ['killPage', 'killBrowser', 'killPage', 'killShell', 'killPage', 'killPage'] as const;
  let program = await startProgram(options);
  onTestFinished(() => program.dispose());

  for (let kill = 0; kill < KILLS; kill++) {
    await eventually(() => program.page.evaluate(() => 'startSelling' in globalThis)).toBe(true);
    // The tally is read before selling is triggered, and the timer lets evaluate return before the
    // endless loop begins.
    await Promise.all([
      someMomentOfSelling(folder),
      program.page.evaluate(() => void setTimeout(globalThis.startSelling!)),
    ]);
    const victim = victims[kill % victims.length]!;
    await program[victim]();
    await expectWhole(folder);
    // After a killed page the same program goes on; otherwise a new one starts on the same folder.
    if (victim !== 'killPage') {
      await program.dispose();
      program = await startProgram(options);
    }
  }
});
