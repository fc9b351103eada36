import type { Standins } from '@standins/index';
import { expect } from 'vitest';
import { SET_POSID } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { openTrans } from '@/sales/operations/openBill';
import { syncTransactionsSupa, syncTransactionsSupa_byId, syncTransItemsSupa } from '@/sync/operations/bills/billPull';
import { pushUnsyncedTransactions, pushUnsyncedTransItems } from '@/sync/operations/bills/billUpload';
import { requestTillSync } from '@/sync/operations/till/tillSync';
import { order, setUpCafe, table } from './cafe';
import { samplePos } from './sampleRecords';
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

export async function openCafeTerminal(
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

export async function pull(terminal: Terminal) {
  await syncTransItemsSupa(terminal);
  await syncTransactionsSupa(terminal);
}

/** The first has read the back end, and writes only when the second is through. */
export async function cross(world: Standins, first: Terminal, second: Terminal, lastRead: string) {
  world.forgetTraffic();
  world.addFault({ path: lastRead, method: 'GET', kind: 'hold', times: 1 });
  const overtaken = push(first);
  await expect.poll(() => world.requests(lastRead), PATIENT).toHaveLength(1);
  await push(second);
  world.clearFaults();
  await overtaken;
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

/** The back end is without a bill and its lines until the returned function is called, as while they are on their way. */
export function withhold(
  { world, company }: Pick<Awaited<ReturnType<typeof openTwoTerminals>>, 'world' | 'company'>,
  billId: string,
) {
  const tables = ['transactions', 'transaction_items'] as const;
  const held = tables.map((table) => [table, world.rows(company, table, { transaction_id: billId })] as const);
  for (const table of tables) world.remove(company, table, { transaction_id: billId });
  return () => {
    for (const [table, rows] of held) world.seed(company, table, rows);
  };
}

/** Both terminals have the POS ID "POS1", and with it one drawer. */
export async function shareTill(schema?: string) {
  const setting = await openTwoTerminals({ schema });
  const { world, company, a, b } = setting;
  b.store.dispatch(SET_POSID({ isSelected_POSID: 'POS1', isSelected_POSTitle: 'POS1' }));
  b.db.write((tx) => tx.create('PosDetailsV2', samplePos({ POSID: 'POS1' })));
  const owner = schema && { owned_user_id: company.userId };
  world.seed(company, 'till_settings', [{ outlet_id: company.outletId, enabled: true, ...owner }]);
  await Promise.all([a, b].map(requestTillSync));
  return {
    ...setting,
    sessions: () => world.rows(company, 'till_sessions'),
    entries: () => world.rows(company, 'till_entries'),
  };
}

/** Both terminals know table 1's open bill, of one rice. */
export async function withSharedBill(options?: Parameters<typeof openTwoTerminals>[0]) {
  const setting = await openTwoTerminals(options);
  const billId = order(setting.a, 1, { itemId: 'rice', qty: 1 });
  await push(setting.a);
  await syncTransactionsSupa_byId(setting.b, billId);
  openTrans(setting.b, table(1));
  return { ...setting, billId };
}
