import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { logFileIn } from '@app/log';
import { startStandins } from '@standins/index';
import { spawnShell } from '@tests/support/program';
import { settingsFor } from '@tests/support/terminal';
import { buildPage } from '../../pageBuild';
import { type Figure, rounded } from '../report';
import { connectToBackEnd } from './backEnd';
import type { Step } from './page';
import { attachProbe } from './probe';

const entry = 'scripts/bench/whole/page.ts';
const SPLASH_MS = 4000;
/** For the last sale's paper, upload and banner, or the last screen's slide. */
const SETTLE_MS = 10_000;

async function measureRunning(folder: string, startedAt: number): Promise<Figure[]> {
  const probe = await attachProbe(folder, 'play');
  const play = (step: Step, count = 0) => probe.evaluate(`play('${step}', ${count})`);

  // Bills add up over the calls: 100 and then 900 more give the 1,000 of the second reading.
  async function heapAfter(bills: number): Promise<number> {
    await play('sellBills', bills);
    await sleep(SETTLE_MS);
    return probe.heapMb();
  }

  // Both times come from Date.now() on one machine, so they can be subtracted: a menu after 6,500
  // ms counts as 2,500 against the limit of 3,000.
  const startMs = (await play('openFirstTable')) - startedAt - SPLASH_MS;
  await play('awaitStartSync');
  const tapMs = await play('slowestTapWhileSyncing');
  await sleep(SETTLE_MS);
  // A running total, so the idle minute is the difference of two readings.
  const beforeIdling = await probe.processorMs();
  await sleep(60_000);
  const idleMs = (await probe.processorMs()) - beforeIdling;
  const [earlyMb, lateMb] = [await heapAfter(100), await heapAfter(900)];

  const log = fs.readFileSync(logFileIn(path.join(folder, 'logs')), 'utf8');
  const error = log.split('\n').find((line) => line.includes('[error]'));
  if (error) throw new Error(`Work that failed would pass for quick: ${error}`);

  const figure = (name: string, value: number, limit: number) => ({
    name: `whole: ${name}`,
    ms: rounded(value),
    limitMs: rounded(limit),
  });
  return [
    figure("start to an order screen that answers, the splash's 4 s aside", startMs, 3000),
    figure('slowest of 100 taps on a tile while a full pull and a push run', tapMs, 100),
    figure('processor time of the page in one idle minute on the table screen', idleMs, 1000),
    figure(`heap in MB after 1,000 bills; after 100 it was ${rounded(earlyMb)}`, lateMb, earlyMb * 1.1),
  ];
}

/** One life of the program on the three-year terminal in this folder: online, and with its splash. */
export async function measureWhole(folder: string): Promise<Figure[]> {
  const world = await startStandins();
  try {
    await Promise.all([connectToBackEnd(world, folder), buildPage({ entry })]);
    const shell = await spawnShell({ entry, folder, env: settingsFor(world) });
    // Listens for the exit before the shell is killed; an exit that came earlier than its listener
    // would leave the await below hanging.
    const [startedAt, exited] = [Date.now(), once(shell, 'exit')];
    try {
      return await measureRunning(folder, startedAt);
    } finally {
      shell.kill();
      await exited;
    }
  } finally {
    await world.stop();
  }
}
