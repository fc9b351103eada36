import { once } from 'node:events';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { createDatabaseFiles } from '@app/databaseFiles';
import { createSecretBox } from '@app/secretBox';
import { spawnShell } from '@tests/support/program';
import { type DatabaseOptions, openDatabase } from '@/core/database';
import { buildBusyTerminal, SIZE } from './busyTerminal';
import { FIGURES_FILE, type Figure, measure } from './measure';
import { SALES_PAGE } from './tasks';

function printTable(figures: readonly Figure[]): void {
  const line = (name: string, ...cells: string[]) =>
    console.log(name.padEnd(48) + cells.map((cell) => cell.padStart(10)).join(''));
  line('', 'ms', 'plain ms', 'limit ms');
  for (const { name, ms, plainMs, limitMs } of figures) {
    line(name, ms.toFixed(2), plainMs.toFixed(2), String(limitMs), ...(ms > limitMs ? ['too slow'] : []));
  }
}

async function printMemoryWhileScrolling(options: DatabaseOptions): Promise<void> {
  const db = await openDatabase(options);
  const pages = SIZE.bills / 50;
  const readings: string[] = [];
  for (let page = 1; page <= pages; page++) {
    SALES_PAGE.run(db, page);
    await nextTurn();
    if (page % (pages / 4) !== 0) continue;
    globalThis.gc?.();
    const { heapUsed, arrayBuffers } = process.memoryUsage();
    readings.push(`${Math.round((heapUsed + arrayBuffers) / 2 ** 20)} MB`);
  }
  db.close();
  console.log(`\nObjects and buffers held after each quarter of scrolling through all bills: ${readings.join(', ')}`);
}

/**
 * The same tasks in the real program, where every read and write of the file crosses to the shell. No test driver is
 * attached: it would be sent a copy of all that crosses.
 */
async function measureInProgram(folder: string): Promise<Figure[]> {
  const shell = await spawnShell({ entry: 'scripts/bench/page.ts', folder });
  const exited = once(shell, 'exit');
  const file = path.join(folder, 'realm', FIGURES_FILE);
  while (!fs.existsSync(file) && shell.exitCode === null) await sleep(200);
  shell.kill();
  await exited;
  const outcome: Figure[] | string = JSON.parse(fs.readFileSync(file, 'utf8'));
  if (typeof outcome === 'string') throw new Error(outcome);
  return outcome;
}

const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-bench-'));
try {
  const databaseFolder = path.join(folder, 'realm');
  fs.mkdirSync(databaseFolder);
  const options = { files: createDatabaseFiles(databaseFolder), secretBox: createSecretBox(folder, null) };
  console.error(
    `Building ${SIZE.items} items, ${SIZE.members} members, ${SIZE.bills} bills and ${SIZE.bills * SIZE.linesPerBill} lines…`,
  );
  await buildBusyTerminal(options);
  const figures = await (process.argv.includes('--page') ? measureInProgram(folder) : measure(options));
  if (process.argv.includes('--json')) {
    console.log(JSON.stringify(figures, null, 2));
  } else {
    printTable(figures);
    await printMemoryWhileScrolling(options);
  }
} finally {
  await fs.promises.rm(folder, { recursive: true, force: true });
}
