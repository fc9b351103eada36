// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { openTestDatabase, sampleItem } from '@tests/support/database';
import { expect, it } from 'vitest';
import { AppDatabaseProvider, useCount, useQuery, useRecord, type Write } from '.';

/**
 * Collects in `renders` what the hook returned on each render, so a test can assert both the
 * values and the number of renders. The two items exist before the first render: `a` in category 1
 * and `b` in category 2.
 */
async function mount<Props, Value>(useHook: (props: Props) => Value, initialProps?: NoInfer<Props>) {
  const db = await openTestDatabase();
  db.write((tx) => ['a', 'b'].map((id, index) => tx.create('ItemV2', sampleItem({ id, categoryNo: index + 1 }))));
  const renders: Value[] = [];
  const { rerender } = renderHook((props: Props) => renders.push(useHook(props)), {
    initialProps,
    wrapper: ({ children }) => <AppDatabaseProvider database={db}>{children}</AppDatabaseProvider>,
  });
  // The asynchronous `act` also waits for the notice that follows a write, so its render is in
  // `renders` once this resolves.
  const write = (work: (tx: Write) => unknown) => act(async () => void db.write(work));
  return { db, renders, rerender, write };
}

it('renders a query again only for its own changes and its own arguments', async () => {
  const { renders, rerender, write } = await mount(
    (categoryNo: number) =>
      useQuery((db) => db.query('ItemV2').where('categoryNo == $0', categoryNo).select(['price'])),
    1,
  );
  // `b` is in category 2 and `titleName` is not selected, so the first two writes render nothing.
  // The third changes a selected price.
  await write((tx) => tx.update('ItemV2', 'b', { price: 5 }));
  await write((tx) => tx.update('ItemV2', 'a', { titleName: 'Laksa' }));
  await write((tx) => tx.update('ItemV2', 'a', { price: 7 }));
  rerender(1);
  rerender(2);
  expect(renders).toEqual([
    [{ id: 'a', price: 1000 }],
    [{ id: 'a', price: 7 }],
    [{ id: 'a', price: 7 }],
    [{ id: 'b', price: 5 }],
  ]);
  // The very same array, not just an equal one: with an unchanged signature, `useLive` keeps its
  // live query over a rerender.
  expect(renders[2]).toBe(renders[1]);
});

// Record `c` does not exist at first, hence the leading undefined. Of the five writes, the change
// of its title and the one to `a` must not render.
it('follows a record as it comes, changes and goes', async () => {
  const { renders, write } = await mount(() => useRecord('ItemV2', 'c', ['price']));
  await write((tx) => tx.create('ItemV2', sampleItem({ id: 'c' })));
  await write((tx) => tx.update('ItemV2', 'c', { titleName: 'Laksa' }));
  await write((tx) => tx.update('ItemV2', 'a', { price: 1 }));
  await write((tx) => tx.update('ItemV2', 'c', { price: 2 }));
  await write((tx) => tx.delete('ItemV2', 'c'));
  expect(renders).toEqual([undefined, { id: 'c', price: 1000 }, { id: 'c', price: 2 }, undefined]);
});

it('shows one state everywhere when a render comes between a write and its notice', async () => {
  const { db, renders, rerender } = await mount<string | null, unknown>(
    (key) => [
      useCount((db) => db.query('ItemV2')),
      useQuery((db) => db.query('ItemV2')).length,
      useRecord('ItemV2', key)?.id,
    ],
    null,
  );
  // Written outside `act`, so that the notice is still due when the rerender below reads the
  // database.
  db.write((tx) => tx.create('ItemV2', sampleItem({ id: 'c' })));
  rerender('c');
  // Lets the notice arrive. All three hooks have shown the new state by then, so it must not add a
  // third render.
  await act(async () => {});
  expect(renders).toEqual([
    [2, 2, undefined],
    [3, 3, 'c'],
  ]);
});
