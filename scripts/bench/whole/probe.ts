import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { debuggingAddress } from '@tests/support/program';
import { WebSocket } from 'ws';
import { PAGE_PATH } from '@/core/desktop/paths';
import { sumBy } from '@/core/numbers';

const START_LIMIT_MS = 60_000;

/** The browser's debugging protocol, bare. A test driver would listen to the network, and be sent every database page. */
async function connect(address: string) {
  const socket = new WebSocket(address);
  await once(socket, 'open');
  let lastId = 0;

  return async <Result>(method: string, params = {}): Promise<Result> => {
    const id = ++lastId;
    socket.send(JSON.stringify({ id, method, params }));
    const text = await new Promise((resolve, reject) => {
      socket.once('close', reject).once('message', (answer) => {
        socket.off('close', reject);
        resolve(answer);
      });
    });
    const { result, error } = JSON.parse(String(text));
    if (error) throw new Error(`${method}: ${error.message}`);
    return result;
  };
}

interface Evaluated {
  result: { value: number; description: string };
  exceptionDetails?: unknown;
}

async function connectTo(folder: string) {
  const read = async (path: string) => (await fetch(`${debuggingAddress(folder)}/json/${path}`)).json();
  const targets: { url: string; webSocketDebuggerUrl: string }[] = await read('list');
  const askPage = await connect(targets.find(({ url }) => url.endsWith(PAGE_PATH))?.webSocketDebuggerUrl ?? '');
  return { askPage, askBrowser: await connect((await read('version')).webSocketDebuggerUrl) };
}

async function patiently<Result>(attempt: () => Promise<Result>): Promise<Result> {
  for (const limit = Date.now() + START_LIMIT_MS; Date.now() < limit; await sleep(250)) {
    const result = await attempt().catch(() => undefined);
    if (result !== undefined) return result;
  }
  return attempt();
}

/** Looks at a program from the outside, one question at a time, as soon as its page has a global of this name. */
export async function attachProbe(folder: string, globalName: string) {
  const { askPage, askBrowser } = await patiently(() => connectTo(folder));

  async function evaluate(expression: string): Promise<number> {
    const answer = await askPage<Evaluated>('Runtime.evaluate', { expression, awaitPromise: true });
    if (answer.exceptionDetails) throw new Error(answer.result.description);
    return answer.result.value;
  }
  await patiently(() => evaluate(`${globalName}.length`));

  return {
    evaluate,
    /** Of all the page's threads, since its start. */
    async processorMs(): Promise<number> {
      type Processes = { processInfo: { type: string; cpuTime: number }[] };
      const { processInfo } = await askBrowser<Processes>('SystemInfo.getProcessInfo');
      return sumBy(processInfo, ({ type, cpuTime }) => (type === 'renderer' ? cpuTime * 1000 : 0));
    },
    /** What outlives a collection: the script's objects, and the document's. */
    async heapMb(): Promise<number> {
      // The second takes what was only let go of when the first had ended.
      for (let round = 0; round < 2; round++) await askPage('HeapProfiler.collectGarbage');
      const heap = await askPage<{ usedSize: number; embedderHeapUsedSize?: number }>('Runtime.getHeapUsage');
      return (heap.usedSize + (heap.embedderHeapUsedSize ?? 0)) / 2 ** 20;
    },
  };
}
