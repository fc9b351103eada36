import type { Standins } from '@standins/index';
import type { Terminal } from '@/core/terminal';
import { pushUnsyncedTransactions, pushUnsyncedTransItems } from '@/sync/operations/bills/billUpload';
import { setUpCafe } from './cafe';
import { createTestTerminal, signIn, startTestStandins, type TestTerminal, type TestTerminalOptions } from './terminal';

export const BILLS_PATH = '/rest/v1/transactions';
export const LINES_PATH = '/rest/v1/transaction_items';

/** For `expect.poll` on a loaded machine. */
export const PATIENT = { timeout: 15_000 };

export interface CafeTerminal extends TestTerminal {
  /** Cuts or restores this terminal's requests alone, and lets it notice. */
  setNetwork(state: 'up' | 'down'): Promise<void>;
}

type WrapFetch = TestTerminalOptions['fetch'];

async function openCafeTerminal(
  world: Standins,
  company: Standins['demo'],
  posNumber: number,
  wrap: WrapFetch = (send) => send,
): Promise<CafeTerminal> {
  let isUp = true;
  const terminal = await createTestTerminal({
    world,
    fetch: (send) => (input, init) => (isUp ? wrap(send)(input, init) : Promise.reject(new TypeError('fetch failed'))),
  });
  await signIn(terminal, company, `POS${posNumber}`);
  setUpCafe(terminal, posNumber);
  return {
    ...terminal,
    async setNetwork(state) {
      isUp = state === 'up';
      await terminal.backend.checkNetwork();
    },
  };
}

/** The bills' and the lines' step of a push. */
export async function push(terminal: Terminal) {
  await pushUnsyncedTransactions(terminal);
  await pushUnsyncedTransItems(terminal);
}

/** Two signed-in terminals of one outlet, each with the café's catalogue, and a look at the back end's rows. */
export async function openTwoTerminals({ schema, fetch }: { schema?: string; fetch?: WrapFetch } = {}) {
  const world = await startTestStandins();
  const company = world.addCompany({ schema });
  const [a, b] = await Promise.all([
    openCafeTerminal(world, company, 1, fetch),
    openCafeTerminal(world, company, 2, fetch),
  ]);
  return {
    world,
    company,
    a,
    b,
    remoteBills: () => world.rows(company, 'transactions'),
    remoteLines: () => world.rows(company, 'transaction_items'),
  };
}
