// Starts the application, and plays in it the timings of the tag that the benchmark has left in the storage.
import { sleep } from '@/core/timers';
import '../../renderer/styles';
import { keyValueStorage } from '@/core/desktop';
import { runWhenIdle } from '@/core/idle';
import { startUp } from '@/root/startUp';
import { dismissSessionPrompt } from '@/sync/operations/runs/sessionExpiry';
import { type Figure, handOver, rounded, summarise, TAG_KEY } from './report';
import { find, painted, type Timing } from './timing';

const FILES = import.meta.glob<Timing[]>('./timings/*.ts', { import: 'TIMINGS' });
/** Staff do not tap faster, and what a round has set going gets its turn. */
const PAUSE_MS = 150;

async function rest(): Promise<void> {
  await sleep(PAUSE_MS);
  await new Promise<void>((resolve) => runWhenIdle(resolve));
}

async function measureTimings(container: HTMLElement): Promise<Figure[]> {
  const terminal = await startUp(container);
  if (!terminal) throw new Error('The application did not start');
  const timings = (await FILES[`./timings/${await keyValueStorage.getItem(TAG_KEY)}.ts`]?.()) ?? [];
  // This terminal has no back end, and so no session there: "Later".
  await terminal.backend.checkNetwork();
  await painted(() => !terminal.store.getState().syncingSlice.isSyncing);
  dismissSessionPrompt(terminal);
  await painted(() => find('nav[data-animated]') && !find('[role=dialog]'));

  const figures: Figure[] = [];
  for (const { name, limitMs, rounds = 21, setUp, prepare, run, figureMs } of timings) {
    await setUp?.(terminal);
    const times: number[] = [];
    for (let round = 0; round < rounds; round++) {
      await prepare?.(terminal, round);
      await rest();
      const start = performance.now();
      await run(terminal, round);
      times.push(figureMs?.() ?? performance.now() - start);
    }
    const { first, typical } = summarise(times);
    figures.push({ name, ms: rounded(typical), limitMs });
    if (rounds > 1) figures.push({ name: `${name}, first time`, ms: rounded(first), limitMs });
  }
  return figures;
}

const container = document.getElementById('root');
if (container) await handOver(measureTimings(container));
