// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react';
import { openTestDatabase, sampleOutlet } from '@tests/support/database';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Provider } from 'react-redux';
import { expect, onTestFinished, test } from 'vitest';
import { AppDatabaseProvider } from '@/core/database';
import { createAppStore, RESET_REDUX, SET_ACTIVE_TABLE_WORDING, SET_OUTLET, type TableWording } from '@/core/store';
import { i18n } from '@/resources/texts';
import { TRANSLATIONS_BY_LANGUAGE } from '@/resources/texts/catalogue';
import { useOutletTableWording, useTableWording } from '../hooks/useTableWording';
import { startTableWording } from './startTableWording';

/**
 * Gives each test its own database and store with the outlet "main" selected. Starting is left to
 * the test, so that it can first store a wording or set an active one.
 */
async function openTerminal() {
  const terminal = { db: await openTestDatabase(), store: createAppStore() };
  const { db, store } = terminal;
  const select = (id: string) => store.dispatch(SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: id }));
  select('main');
  return {
    ...terminal,
    select,
    start() {
      const stop = startTableWording(terminal);
      // The renamed texts sit in the `i18n` that all these tests share, so listening must end even
      // when a test fails. A test may also call `stop` itself, so a second call has to be
      // harmless.
      onTestFinished(stop);
      return stop;
    },
    /** The database tells its listeners after the write, so a test awaits this. */
    receive: async (wording: TableWording, id = 'main') =>
      db.write((tx) => tx.upsert('OutletV2', sampleOutlet({ id, tableWording: JSON.stringify(wording) }))),
    active: () => store.getState().displaySettings.activeTableWording,
  };
}

test('renames tables in every language, also for a printer that already has its translator, and back', async () => {
  const { start, receive, active } = await openTerminal();
  // Fetched before the start on purpose: the new word must reach translators that were handed out
  // earlier.
  const [ms, cn, tw] = [i18n.getFixedT('ms'), i18n.getFixedT('cn'), i18n.getFixedT('tw')];
  start();

  await receive({ table: 'seat' });
  expect(active()).toEqual({ table: 'seat' });
  // The word has to take the form of the one it replaces, as in "seat", "seats" and "Seat", and
  // the placeholders for 5 and 8 must still be filled.
  expect([
    i18n.t('menuFuncOptions.changeTableDesc'),
    i18n.t('tableFloorPlan.emptySection'),
    i18n.t('notifier.mergedTableNotifier', { fromTable: 5, toTable: 8 }),
    ms('printingStatus.changeTable'),
    tw('printingStatus.changeTable'),
    cn('transaction.openOperatorDesc'),
  ]).toEqual([
    'Change the seat assignment for this order',
    'No seats placed in this section yet.',
    'Merged Seat from Seat 5 to Seat 8',
    'Tukar tempat duduk',
    '換座位',
    '开单人',
  ]);

  // An empty wording undoes the renaming. Every language is compared with the catalogue, since a
  // leftover word could hide in one that isn't on screen.
  await receive({});
  expect(active()).toBeNull();
  expect(i18n.t('tableList.tableLegend')).toBe('Table Information');
  for (const [language, texts] of Object.entries(TRANSLATIONS_BY_LANGUAGE)) {
    expect(i18n.getResourceBundle(language, 'translation')).toMatchObject(texts);
  }
});

// Several of these mean something to the tools involved: `$&` and `$1` to a string replacement,
// `{{count}}` and `$t(...)` to i18next. None may be expanded.
test.each(['VIP Hut', "$& $1 $$ $'", '[T] [ts]', '{{count}}', '$t', '$t(actions.ok)'])(
  'the custom word %s reads as typed',
  async (one) => {
    const { start, receive } = await openTerminal();
    // Stored before the start, so this also shows that a wording already in the database is taken
    // up.
    await receive({ table: { custom: { one, other: `${one}s` } } });
    start();
    // For the word "{{count}}" this expects "3 {{count}}(s) not on the floor plan": the text's own
    // placeholder is filled, the one in the word is not.
    expect(i18n.t('tableFloorPlan.unplacedNote', { count: 3 })).toBe(`3 ${one}(s) not on the floor plan`);
    expect(i18n.t('tableFloorPlan.emptySection')).toBe(`No ${one}s placed in this section yet.`);
  },
);

test('follows the selected outlet only, until it is stopped', async () => {
  const { store, start, select, receive, active } = await openTerminal();
  // Left over from before the start; it must go, as the selected outlet has no wording yet.
  store.dispatch(SET_ACTIVE_TABLE_WORDING({ table: 'bed' }));
  const stop = start();
  expect(active()).toBeNull();

  await receive({ table: 'lane' }, 'alley');
  expect(active()).toBeNull();
  select('alley');
  // Belongs to the outlet that is no longer selected, so "lane" stays active.
  await receive({ table: 'room' });
  expect([active(), i18n.t('tableList.tableLegend')]).toEqual([{ table: 'lane' }, 'Lane Information']);

  // Resetting the store must also bring back the usual texts.
  store.dispatch(RESET_REDUX());
  expect(i18n.t('tableList.tableLegend')).toBe('Table Information');

  select('main');
  stop();
  // Selecting "main" made its "room" active. After the stop neither its new wording nor the change
  // of outlet may alter that.
  await receive({ table: 'bay' });
  select('alley');
  expect(active()).toEqual({ table: 'room' });
});

test('screens follow the wording and the language', async () => {
  const { db, store, start, receive } = await openTerminal();
  start();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <AppDatabaseProvider database={db}>
      <Provider store={store}>{children}</Provider>
    </AppDatabaseProvider>
  );
  // Rendered without the store or database, so only i18next can tell this hook that the texts have
  // changed.
  const legend = renderHook(() => useTranslation().t('tableList.tableLegend')).result;
  const stored = renderHook(useOutletTableWording, { wrapper }).result;
  const labels = renderHook(useTableWording, { wrapper }).result;
  const screen = () => [legend.current, labels.current.tableLabel(true, '5'), labels.current.tableLabel(false, '12')];
  expect(screen()).toEqual(['Table Information', 'Table 5', 'No. 12']);

  await act(() => receive({ table: 'room' }));
  // Only the table's label takes the new word; the order number keeps its "No.".
  expect(screen()).toEqual(['Room Information', 'Room 5', 'No. 12']);
  expect(stored.current).toEqual({ table: 'room' });

  // The language is shared with the other tests too, so it is set back whatever the outcome.
  onTestFinished(() => void i18n.changeLanguage('en'));
  act(() => void i18n.changeLanguage('cn'));
  expect(screen()).toEqual(['房间信息', '房间 5', '编号 12']);
});
