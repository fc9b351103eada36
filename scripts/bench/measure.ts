/*
 * Times each task three ways on the same database file: through the object layer freshly opened,
 * through it after the warm-up, and as bare statements on a plain connection. play does one such
 * run and closes its handle before the next begins; measure turns the three results into figures.
 * What the selling tasks write stays in the file for the runs and tasks after them.
 */
import { type Database, type DatabaseOptions, openDatabase } from '@/core/database';
import { Connection } from '@/core/database/engine/connection';
import { warmUpSteps } from '@/core/database/warmUp';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { runWhenIdle } from '@/core/idle';
import { NOW } from './busyTerminal';
import { type Figure, rounded, summarise } from './report';
import { SELLING_TASKS } from './sellingTasks';
import { FIRST_SCREEN, READING_TASKS, type Task } from './tasks';

/**
 * The loop in play counts from 0 up to and including this number, so there are 22 runs: one first
 * and 21 later ones, whose middle is at index 21 >> 1 = 10.
 */
const ROUNDS = 21;
/** Enough for the log to be moved into the file several times. */
const WRITE_ROUNDS = 201;

/** Opens the file afresh, so that the first round finds the engine's caches empty. */
async function play<Handle extends { close(): void }>(
  task: Task,
  open: () => Promise<Handle>,
  run: (handle: Handle, round: number) => number,
  prepare?: (handle: Handle) => void,
) {
  const beforeOpening = performance.now();
  const handle = await open();
  // Compared by identity, so only the FIRST_SCREEN object itself has its opening counted; with
  // openAndWarmUp that takes in the warm-up too.
  const openingMs = task === FIRST_SCREEN ? performance.now() - beforeOpening : 0;
  const times: number[] = [];
  let rows = 0;
  for (let round = 0; round <= (task.writes ? WRITE_ROUNDS : ROUNDS); round++) {
    prepare?.(handle);
    const start = performance.now();
    rows += run(handle, round);
    times.push(performance.now() - start);
    await new Promise<void>((resolve) => runWhenIdle(resolve));
  }
  handle.close();
  const { first, typical, slowest } = summarise(times);
  return { rows, cold: openingMs + first, warm: typical, slowest };
}

async function openAndWarmUp(options: DatabaseOptions): Promise<Database> {
  const db = await openDatabase(options);
  Array.from(warmUpSteps(db, new Date(NOW)));
  return db;
}

/** "cold" is the first use with nothing in memory, "after start" the first use once the start's warm-up has run. */
export async function measure(options: DatabaseOptions): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const task of [...READING_TASKS, ...SELLING_TASKS]) {
    const add = (kind: string, ms: number, plainMs: number) =>
      figures.push({
        name: `${task.name}, ${kind}`,
        ms: rounded(ms),
        plainMs: rounded(plainMs),
        limitMs: task.limitMs,
      });
    const unwarmed = await play(task, () => openDatabase(options), task.run, task.prepare);
    const ours = await play(task, () => openAndWarmUp(options), task.run, task.prepare);
    const plain = await play(task, () => Connection.open(options.files, DATABASE_FILE_NAME), task.plain);
    // Two empty results would agree without proving anything, hence the check for zero. A mismatch
    // rejects the whole call, and the figures gathered so far are lost with it.
    if (ours.rows === 0 || ours.rows !== plain.rows)
      throw new Error(`${task.name}: ${ours.rows} rows against ${plain.rows}`);
    add('cold', unwarmed.cold, plain.cold);
    add('after start', ours.cold, plain.cold);
    add('warm', ours.warm, plain.warm);
    if (task.writes) add('slowest', ours.slowest, plain.slowest);
  }
  return figures;
}
