/*
 * Measures the program on a large generated data set and prints the figures as a table or as JSON.
 * The data is built once in a temporary folder. Tagged timings run on copies of that folder, and
 * after them the database's tasks run on the folder itself, in this process or in the program's
 * page. A run that fails gives no figures but lets the others go on. The folder is removed at the
 * end, also after an error.
 */
import { once } from 'node:events';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { createDatabaseFiles } from '@app/databaseFiles';
import { createInProcessShell } from '@app/inProcessShell';
import { createSecretBox } from '@app/secretBox';
import { spawnShell } from '@tests/support/program';
import { type DatabaseOptions, openDatabase } from '@/core/database';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { storeValues } from '../storedValues';
import { buildBusyTerminal, SIGNED_IN, SIZE } from './busyTerminal';
import { measure } from './measure';
import { FIGURES_FILE, type Figure, TAG_KEY } from './report';
import { SALES_PAGE } from './tasks';
import { measureWhole } from './whole/measureWhole';

const OFFLINE_WITHOUT_SPLASH = {
  PUBLIC_SUPABASE_URL: 'http://127.0.0.1:1',
  PUBLIC_SUPABASE_ANON_KEY: 'none',
  KELVORA_SPLASH: '0',
};
/**
 * The tags are the file names in timings without their extension, so after-sale.ts gives
 * "after-sale" and a new file there becomes a tag without being listed.
 */
const TIMED_TAGS = fs.readdirSync(new URL('timings', import.meta.url)).map((file) => path.parse(file).name);
const TAGS = [...TIMED_TAGS, 'whole'];

const failures: string[] = [];

function printTable(figures: readonly Figure[]): void {
  const line = (name: string, ...cells: string[]) =>
    console.log(name.padEnd(80) + cells.map((cell) => cell.padStart(10)).join(''));
  line('', 'ms', 'plain ms', 'limit ms');
  for (const { name, ms, plainMs, limitMs } of figures) {
    line(name, ms.toFixed(2), plainMs?.toFixed(2) ?? '', String(limitMs), ...(ms > limitMs ? ['too slow'] : []));
  }
}

async function printMemoryWhileScrolling(options: DatabaseOptions): Promise<void> {
  const db = await openDatabase(options);
  // The readings rely on a page count that divides by four. With 1,000 bills there are 20 pages
  // and readings after 5, 10, 15 and 20; 22 pages would give a step of 5.5, which whole pages meet
  // only at 11 and 22.
  const pages = SIZE.bills / 50;
  const readings: string[] = [];
  for (let page = 1; page <= pages; page++) {
    SALES_PAGE.run(db, page);
    await nextTurn();
    if (page % (pages / 4) !== 0) continue;
    // Exists only when Node runs with --expose-gc. Without it the readings also hold garbage not
    // yet collected.
    globalThis.gc?.();
    // Array buffers lie outside the V8 heap, so heapUsed alone would miss them.
    const { heapUsed, arrayBuffers } = process.memoryUsage();
    readings.push(`${Math.round((heapUsed + arrayBuffers) / 2 ** 20)} MB`);
  }
  db.close();
  console.log(`\nObjects and buffers held after each quarter of scrolling through all bills: ${readings.join(', ')}`);
}

/**
 * In the real program, where every read and write of the file crosses to the shell. No test driver is
 * attached: it would be sent a copy of all that crosses.
 */
async function measureInProgram(entry: string, folder: string): Promise<Figure[]> {
  const shell = await spawnShell({ entry, folder, env: OFFLINE_WITHOUT_SPLASH });
  // Listened for before the polling starts: an exit that came earlier than the listener would
  // leave the later await waiting for ever.
  const exited = once(shell, 'exit');
  const file = path.join(folder, 'realm', FIGURES_FILE);
  // A process ended by a signal has no exit code, so both are watched.
  while (!fs.existsSync(file) && shell.exitCode === null && shell.signalCode === null) await sleep(200);
  shell.kill();
  await exited;
  if (!fs.existsSync(file)) throw new Error('The program ended without leaving figures');
  const outcome: Figure[] | string = JSON.parse(fs.readFileSync(file, 'utf8'));
  // handOver turns a rejection into a string, so a string here is the page's own error.
  if (typeof outcome === 'string') throw new Error(outcome);
  return outcome;
}

/** Else the program's first checkpoint would wait for the whole copy to reach the disk. */
function flushFile(file: string): void {
  // Opened for writing although nothing is written, since Windows refuses to flush a handle
  // without write access.
  const descriptor = fs.openSync(file, 'r+');
  fs.fsyncSync(descriptor);
  fs.closeSync(descriptor);
}

/** Each tag meets the application as it starts, on a copy of the data of its own. */
async function measureTimings(tag: string, busyFolder: string): Promise<Figure[]> {
  const shell = createInProcessShell();
  try {
    fs.cpSync(busyFolder, shell.folder, { recursive: true });
    flushFile(path.join(shell.folder, 'realm', DATABASE_FILE_NAME));
    // The await keeps dispose in the finally block from running before the measuring is over.
    if (tag === 'whole') return await measureWhole(shell.folder);
    await shell.storage.setItem(TAG_KEY, tag);
    await storeValues(shell.folder, SIGNED_IN);
    return await measureInProgram('scripts/bench/timingsPage.ts', shell.folder);
  } finally {
    await shell.dispose();
  }
}

/** A failure costs only its own figures, and shows in the exit status. */
function unlessFailed(name: string, figures: Promise<Figure[]>): Promise<Figure[]> {
  return figures.catch((error: unknown) => {
    failures.push(`${name}: FAILED. ${error instanceof Error ? error.message : error}`);
    process.exitCode = 1;
    return [];
  });
}

const { page, json, only } = parseArgs({
  options: { page: { type: 'boolean' }, json: { type: 'boolean' }, only: { type: 'string', multiple: true } },
}).values;
const unknownTag = only?.find((tag) => !TAGS.includes(tag));
if (unknownTag) throw new Error(`No timings are tagged "${unknownTag}". There are: ${TAGS.join(', ')}`);

const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-bench-'));
try {
  const databaseFolder = path.join(folder, 'realm');
  fs.mkdirSync(databaseFolder);
  const options = { files: createDatabaseFiles(databaseFolder), secretBox: createSecretBox(folder, null) };
  // Goes to stderr, which keeps stdout pure JSON under --json.
  console.error(
    `Building ${SIZE.items} items, ${SIZE.members} members, ${SIZE.bills} bills and ${SIZE.bills * SIZE.linesPerBill} lines…`,
  );
  await buildBusyTerminal(options);
  // --only picks its tags, --page alone takes all of them, and with neither there are none.
  const timings: Figure[] = [];
  // Before the database's own tasks, which sell.
  for (const tag of only ?? (page ? TAGS : [])) timings.push(...(await unlessFailed(tag, measureTimings(tag, folder))));
  const tasks = only
    ? []
    : await unlessFailed('database', page ? measureInProgram('scripts/bench/page.ts', folder) : measure(options));
  const figures = [...tasks, ...timings];
  if (json) {
    console.log(JSON.stringify(figures, null, 2));
  } else {
    printTable(figures);
    if (!only) await printMemoryWhileScrolling(options);
  }
} finally {
  for (const failure of failures) console.error(failure);
  await fs.promises.rm(folder, { recursive: true, force: true });
}
