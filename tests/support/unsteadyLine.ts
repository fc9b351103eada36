import { sleep } from '@/core/timers';
import type { SeededRandom } from './seededRandom';

/** For a terminal's `fetch`: requests and answers each take their time, and while `line.isRough` some are lost. */
export function unsteadyLine(random: SeededRandom, line: { isRough: boolean }, loss: number) {
  async function travel() {
    if (!line.isRough) return;
    await sleep(random.chance(0.1) ? 80 : random.between(0, 8));
    if (random.chance(loss)) throw new TypeError('fetch failed');
  }
  return (send: typeof fetch): typeof fetch =>
    async (input, init) => {
      await travel();
      const answer = await send(input, init);
      await travel();
      return answer;
    };
}
