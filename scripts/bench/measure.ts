import { type DatabaseOptions, openDatabase } from '@/core/database';
import { Connection } from '@/core/database/engine/connection';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { runWhenIdle } from '@/core/idle';
import { FIRST_SCREEN, SUBMIT, TASKS, type Task } from './tasks';

export interface Figure {
  name: string;
  ms: number;
  plainMs: number;
  limitMs: number;
}

const ROUNDS = 21;
/** Enough for the log to be moved into the file several times. */
const WRITE_ROUNDS = 201;

/** Opens the file afresh, so that the first round finds the engine's caches empty. */
async function play<Handle extends { close(): void }>(
  task: Task,
  open: () => Promise<Handle>,
  run: (handle: Handle, round: number) => number,
) {
  const beforeOpening = performance.now();
  const handle = await open();
  const openingMs = task === FIRST_SCREEN ? performance.now() - beforeOpening : 0;
  const times: number[] = [];
  let rows = 0;
  for (let round = 0; round <= (task === SUBMIT ? WRITE_ROUNDS : ROUNDS); round++) {
    const start = performance.now();
    rows += run(handle, round);
    times.push(performance.now() - start);
    await new Promise<void>((resolve) => runWhenIdle(resolve));
  }
  handle.close();
  const [first = 0, ...later] = times;
  later.sort((a, b) => a - b);
  return { rows, cold: openingMs + first, warm: later[later.length >> 1] ?? 0, slowest: later.at(-1) ?? 0 };
}

export async function measure(options: DatabaseOptions): Promise<Figure[]> {
  const figures: Figure[] = [];
  const rounded = (ms: number) => Math.round(ms * 100) / 100;
  for (const task of TASKS) {
    const ours = await play(task, () => openDatabase(options), task.run);
    const plain = await play(task, () => Connection.open(options.files, DATABASE_FILE_NAME), task.plain);
    if (ours.rows === 0 || ours.rows !== plain.rows)
      throw new Error(`${task.name}: ${ours.rows} rows against ${plain.rows}`);
    for (const kind of task === SUBMIT ? (['cold', 'warm', 'slowest'] as const) : (['cold', 'warm'] as const)) {
      figures.push({
        name: `${task.name}, ${kind}`,
        ms: rounded(ours[kind]),
        plainMs: rounded(plain[kind]),
        limitMs: task.limitMs,
      });
    }
  }
  return figures;
}
