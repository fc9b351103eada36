import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { createDatabaseFiles } from '@app/databaseFiles';
import { createSecretBox } from '@app/secretBox';
import { type DatabaseOptions, openDatabase } from '@/core/database';
import { buildBusyTerminal, SIZE } from './busyTerminal';
import { type Figure, measure } from './measure';
import { SALES_PAGE } from './tasks';

function printTable(figures: readonly Figure[]): void {
  const line = (name: string, ...cells: string[]) =>
    console.log(name.padEnd(44) + cells.map((cell) => cell.padStart(10)).join(''));
  line('', 'ms', 'plain ms', 'limit ms');
  for (const { name, ms, plainMs, limitMs } of figures) {
    line(name, ms.toFixed(2), plainMs.toFixed(2), String(limitMs), ...(ms > limitMs ? ['too slow'] : []));
  }
}

async function printMemoryWhileScrolling(options: DatabaseOptions): Promise<void> {
  const db = await openDatabase(options);
  const nextTurn = () => new Promise((resolve) => setImmediate(resolve));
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

const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-bench-'));
try {
  const options = { files: createDatabaseFiles(folder), secretBox: createSecretBox(folder, null) };
  console.error(
    `Building ${SIZE.items} items, ${SIZE.members} members, ${SIZE.bills} bills and ${SIZE.bills * SIZE.linesPerBill} lines…`,
  );
  await buildBusyTerminal(options);
  const figures = await measure(options);
  if (process.argv.includes('--json')) {
    console.log(JSON.stringify(figures, null, 2));
  } else {
    printTable(figures);
    await printMemoryWhileScrolling(options);
  }
} finally {
  fs.rmSync(folder, { recursive: true, force: true });
}
