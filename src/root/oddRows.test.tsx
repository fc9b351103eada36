// @vitest-environment happy-dom
import { columnTypesOf } from '@standins/backend/declaration';
import { isTableName, TABLES } from '@standins/backend/tables';
import { cleanup, render } from '@testing-library/react';
import { order, pay } from '@tests/support/cafe';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { APP_OBJECT_TYPES, type TypeName } from '@/core/database';
import { formatErrorMessage } from '@/core/errors';
import { TerminalProvider } from '@/core/TerminalProvider';
import type { Terminal } from '@/core/terminal';
import { knownPaymentMethods } from '@/payments/operations/paymentMethods';
import { leaveBill, openTrans } from '@/sales/operations/openBill';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { startSalesCategoryChoice } from '@/sales/operations/salesCategory';
import { startMoneyDefaults } from '@/session/operations/companyCurrency';
import { leftOutRows } from '@/sync/operations/foundations/leftOutRows';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { BACK_OFFICE_PHASES, PULL_PHASES } from '@/sync/operations/runs/pullPhases';
import { requestTillSync } from '@/sync/operations/till/tillSync';
import { AppNavigationContainer } from './RootStackNavigator';

afterEach(cleanup);

/**
 * Every pull of the full sync in the order of its phases, with the till's own sync added last.
 */
const TASKS = [...PULL_PHASES.flatMap(({ tasks }) => Object.values(tasks)), requestTillSync];
/** What the order screen reads. Drawing it is the slow half. */
const OF_BACK_OFFICE = new Set(BACK_OFFICE_PHASES.flatMap(({ tasks }) => Object.values(tasks)));
/**
 * Only types with a key of their own are kept, as candidates for what a pull may fill.
 */
const TYPES = Object.entries(APP_OBJECT_TYPES).flatMap(([name, type]) => ('key' in type ? [name as TypeName] : []));
/**
 * Columns of these types are given the number 17 as the wrong type; all others are given the text
 * "odd".
 */
const TEXTS = new Set(['text', 'uuid', 'stamp', 'time']);

/** The wanted item, if that can be had. */
function sellSomething(terminal: Terminal, wanted?: unknown): void {
  // One whole sale, ordered and paid. Sold-out and stock-counted items are passed over, so that
  // repeated sales cannot run out.
  const { db } = terminal;
  const items = db.query('ItemV2').where('isSoldOut != true AND hasStockCount != true');
  // A missing id becomes the text "undefined", which matches no item, so the first sellable one is
  // taken. The same happens when the id belongs to another table's row.
  const item = items.where('id == $0', String(wanted)).first() ?? items.first();
  order(terminal, 1, { itemId: item?.id ?? '', qty: 1 });
  pay(terminal, knownPaymentMethods(db)[0]);
}

/**
 * Draws the real screens on an open bill and throws if the order screen is not among them, so that
 * the caller counts a blank screen like a failed sale.
 */
function openOrderScreen(terminal: Terminal): void {
  openTrans(terminal, { tableId: 'T1', tableName: '1', quarnTableId: 1, headCount: 1 });
  const { container, unmount } = render(
    <TerminalProvider terminal={terminal}>
      <AppNavigationContainer />
    </TerminalProvider>,
  );
  // Read before unmounting, which empties the container.
  const { textContent } = container;
  unmount();
  leaveBill(terminal);
  if (!textContent?.includes('Hold/Back')) throw new Error('The order screen did not come up');
}

test('with any column of any pulled table empty or of another type, a new terminal sells, or the sync says why', async () => {
  for (const level of ['error', 'warn', 'log'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const world = await startTestStandins();
  const { demo } = world;
  const till = { outlet_id: demo.outletId, pos_id: demo.posId };
  world.update(demo, 'till_settings', {}, { enabled: true });
  const [session] = world.seed(demo, 'till_sessions', [{ ...till, status: 'open', opening_float: 20_000 }]);
  world.seed(demo, 'till_entries', [{ ...till, session_id: session!.id, entry_type: 'cash_in', cash_amount: 100 }]);
  const terminal = await openSignedInTerminal(world);
  const { db } = terminal;
  // Learns what each pull fills: the types that were empty before its first run and have rows
  // after it. A type that two pulls write is credited to the earlier one.
  const filledBy = new Map<unknown, TypeName[]>();
  for (const pull of TASKS) {
    const empty = TYPES.filter((type) => !db.query(type).exists());
    await pull(terminal, {});
    filledBy.set(
      pull,
      empty.filter((type) => db.query(type).exists()),
    );
  }
  // Each start returns its own stop function, which runs when the test ends.
  for (const start of [startMoneyDefaults, startSalesCategoryChoice, startPriceSummaryUpdater])
    onTestFinished(start(terminal));
  // A sale and a push with sound data come first. If these fail, the test stops here instead of
  // blaming a column.
  sellSomething(terminal);
  await pushUnsyncedDataSupabase(terminal);

  const unexplained: unknown[] = [];
  let tableCount = 0;
  for (const pull of TASKS) {
    // With the traffic forgotten, the requests after one pull show which tables it reads: a path
    // ending in "/items" gives "items". Nothing has to be listed by hand, and names that the
    // backend does not declare are left out.
    world.forgetTraffic();
    await pull(terminal, {});
    const tables = new Set(world.requests('/rest/v1/').map(({ path }) => path.split('/').at(-1) ?? ''));
    for (const table of [...tables].filter(isTableName)) {
      // Counts each table once for each pull that reads it.
      tableCount++;
      const [row] = world.rows(demo, table);
      // The first column and its value pick out the row to spoil. The table needs at least one
      // row, or this line throws.
      const where = Object.fromEntries(Object.entries(row!).slice(0, 1));
      for (const [column, type] of columnTypesOf(TABLES[table].columns)) {
        // Two rounds for each column, one empty and one of the wrong type. A text column gets null
        // and then 17, a number column null and then "odd".
        for (const odd of [null, TEXTS.has(type) ? 17 : 'odd']) {
          world.addFault({ path: `/rest/v1/${table}`, kind: 'badRow', where, values: { [column]: odd } });
          // Clears the sales and whatever this pull filled, so that a good copy from an earlier
          // round cannot stand in for the spoilt row.
          db.write((tx) => {
            for (const type of ['TransactionV2', 'TransItemV2', ...(filledBy.get(pull) ?? [])] as const)
              tx.deleteAll(tx.query(type));
          });
          // A pull that fails is no fault in itself. Its message is kept, and a pull that succeeds
          // gives an empty text.
          const failure = await pull(terminal, {}).then(() => '', formatErrorMessage);
          // The sync has said why if the pull's error or a left-out row begins with the name of
          // one of its tables, up to the first colon.
          const isTold = [failure, ...leftOutRows(terminal)].some((line) => tables.has(line.split(':')[0] ?? ''));
          try {
            // Asks for the spoilt row by its id, so that an item with an odd column is the very
            // one sold, provided that it is still there and sellable.
            sellSomething(terminal, row && 'id' in row && row.id);
            // Drawing is limited to the empty values and to the back-office pulls, which keeps the
            // run short.
            if (odd === null && OF_BACK_OFFICE.has(pull)) openOrderScreen(terminal);
          } catch (error) {
            // Failing to sell is accepted when the sync has told of it. Otherwise the table,
            // column and value are noted and the loop goes on, so that one run reports every such
            // case.
            if (!isTold) unexplained.push([table, column, odd, formatErrorMessage(error)]);
          }
          // Taken away before the next round, so that one value at a time is odd.
          world.clearFaults();
        }
      }
      // One more pull without faults brings good rows back before the next table has its turn.
      await pull(terminal, {});
    }
  }
  expect(unexplained).toEqual([]);
  // Guards against an empty success: had the pulls requested next to nothing, the list above would
  // be empty as well.
  expect(tableCount).toBeGreaterThan(20);
}, 240_000);
