import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { createInProcessShell } from '@app/inProcessShell';
import { type Standins, startStandins } from '@standins/index';
import { openTestTill } from '@tests/support/cafe';
import { settingsFor, signIn } from '@tests/support/terminal';
import { EMPTY_BUILD_CONFIG } from '@/core/desktop/shellInterface';
import { openTerminal } from '@/core/openTerminal';
import type { Terminal } from '@/core/terminal';
import { cleanStart } from '@/sales/operations/cleanStart';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { startMoneyDefaults } from '@/session/operations/companyCurrency';
import { startBillUploads } from '@/sync/operations/bills/startBillUploads';
import { handleSyncDataSupabase } from '@/sync/operations/runs/fullPull';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { startStockPush } from '@/sync/operations/stock/stockPush';
import { findOpenTillSession, readTillContext } from '@/till/operations/openSession';
import { playBusyDay } from './busyDay';
import { countTakings, reportDifferences, takingsText } from './takings';

/**
 * Each start function returns the one that stops it; playAndReport keeps those for the end of the
 * sales.
 */
const WORKERS = [startMoneyDefaults, startPriceSummaryUpdater, startBillUploads, startStockPush];
const OPENING_FLOAT = 30_000;

const { values: options } = parseArgs({
  options: {
    json: { type: 'boolean' },
    bills: { type: 'string', default: '400' },
    // Keeps the terminal and the back end there. A day that was cut short goes on where it stopped.
    folder: { type: 'string' },
  },
});

/**
 * The order matters: sign in, send what an earlier run left unsent, and only then pull.
 */
async function openShop(terminal: Terminal, world: Standins): Promise<void> {
  cleanStart(terminal);
  await signIn(terminal, world.demo);
  await pushUnsyncedDataSupabase(terminal);
  if (!(await handleSyncDataSupabase(terminal))) throw new Error('The restaurant could not be pulled.');
  // A day that goes on finds its till session open and keeps it; a second opening float would be
  // one too many.
  if (!findOpenTillSession(terminal.db, readTillContext(terminal))) openTestTill(terminal, OPENING_FLOAT);
}

async function playAndReport(terminal: Terminal, world: Standins): Promise<void> {
  await openShop(terminal, world);
  const stops = WORKERS.map((start) => start(terminal));
  try {
    console.error(`Selling until there are ${options.bills} bills…`);
    await playBusyDay(terminal, Number(options.bills));
  } finally {
    // Also runs when a scene throws, so that no worker is still busy when the terminal is closed.
    for (const stop of stops) stop();
  }
  // Sends what the workers had not sent by the time they stopped; the back end's sum is compared
  // next.
  await pushUnsyncedDataSupabase(terminal);

  const figures = countTakings(terminal.db, world);
  // Written before the checks, so that the figures can be read even when they disagree. Progress
  // goes to the error stream, which leaves this output to the figures.
  process.stdout.write(`${options.json ? JSON.stringify(figures) : takingsText(terminal.db, figures)}\n`);
  if (figures.till !== figures.takings || figures.backend !== figures.takings) {
    throw new Error('The takings do not agree.');
  }
  const differences = reportDifferences(terminal, figures);
  if (differences.length > 0) throw new Error(`The Sales report does not agree. ${differences.join('; ')}`);
  console.error('The Sales report agrees on takings, tax and every payment method.');
}

// The terminal's own notes would spoil the JSON; its warnings and errors still show.
console.log = console.info = () => {};

const folder = options.folder ?? fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-day-'));
const world = await startStandins({ folder: path.join(folder, 'backend') });
const shell = createInProcessShell({ folder: path.join(folder, 'terminal') });
const terminal = await openTerminal({ ...shell, config: { ...EMPTY_BUILD_CONFIG, ...settingsFor(world) } });
try {
  await playAndReport(terminal, world);
} finally {
  // Closed in the reverse order of opening: the terminal uses the shell and talks to the back end.
  await terminal.close();
  await shell.dispose();
  await world.stop();
  // Only a temporary folder is removed, and only after all that writes to it has stopped. A folder
  // that was named stays, for the day to go on in.
  if (!options.folder) await fs.promises.rm(folder, { recursive: true, force: true });
}
