import { createTestTerminal, openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { describe, expect, it } from 'vitest';
import { LOGIN_OUTLET, SET_OUTLET, SET_USER_ID } from '@/core/store';
import type { Row } from '../../rules/columns';
import { openCompanyScope } from './companyScope';
import { fetchPaged, type PagedRead } from './fetchPaged';
import { currentGeneration, endGeneration, type Generation, StaleRunError } from './generation';
import { isReconcileDue, markReconciled, readSyncCursor, saveSyncCursor } from './syncCursors';

const chooseOutlet = (id: string) => SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: id });

describe('a generation', () => {
  it('ends for good with a change of outlet, while one begun at that change lives', async () => {
    const terminal = await createTestTerminal();
    const begunAtChange: Generation[] = [];
    // The subscriber runs inside each dispatch, so what it collects are the generations that begin
    // at the change itself.
    terminal.store.subscribe(() => begunAtChange.push(currentGeneration(terminal)));
    const first = currentGeneration(terminal);

    terminal.store.dispatch(chooseOutlet('other'));
    terminal.store.dispatch(chooseOutlet(''));
    // In order: the one from before, the one begun at 'other', the one begun at the empty id. Each
    // change ends its forerunner, also a change to no outlet, so only the last still counts.
    expect([first, ...begunAtChange].map((one) => one.isCurrent())).toEqual([false, false, true]);
  });

  it('lets no further request out once it was ended', async () => {
    const world = await startTestStandins();
    const terminal = await openSignedInTerminal(world);
    const scope = await openCompanyScope(terminal);
    endGeneration(terminal);
    // The refusal is thrown as the query is being built, not as a rejected promise, hence the
    // wrapping function.
    expect(() => scope.from('outlets')).toThrow(StaleRunError);
  });
});

it('refuses to read the shared schema without an owner', async () => {
  const world = await startTestStandins();
  const terminal = await openSignedInTerminal(world, world.addCompany({ schema: 'app_public' }));
  terminal.store.dispatch(SET_USER_ID({ userId: '' }));
  terminal.store.dispatch(LOGIN_OUTLET({ outletName: '', outletToken: '' }));
  // Opening still succeeds without a user id and an outlet token. Only a read that has to be
  // narrowed to an owner is refused.
  const scope = await openCompanyScope(terminal);
  expect(() => scope.selectOwned('outlets', '*')).toThrow('without an owner');
});

it('touches no company for records of another account, whose sign-in was lost', async () => {
  const terminal = await createTestTerminal();
  terminal.db.write((tx) => tx.create('DataOwner', { userId: 'own' }));
  // Neither a missing user nor a different one matches the owner recorded in the database, and
  // both must stop before a scope exists.
  for (const userId of ['', 'other']) {
    terminal.store.dispatch(SET_USER_ID({ userId }));
    await expect(openCompanyScope(terminal)).rejects.toThrow(StaleRunError);
  }
});

describe('paging', () => {
  async function setUp(count: number) {
    const world = await startTestStandins();
    const company = world.addCompany();
    const terminal = await openSignedInTerminal(world, company);
    // Only two times occur, even indexes on 1 March and odd ones on 2 March, so 1050 of 2100 rows
    // share each. A watermark alone could not tell where a page ended among them. The microseconds
    // would be lost in a JavaScript Date.
    const created = (index: number) => ({ created_at: `2026-03-0${1 + (index % 2)}T12:00:00.000123Z` });
    world.seed(
      company,
      'transactions',
      Array.from({ length: count }, (_, index) => created(index)),
    );
    const scope = await openCompanyScope(terminal);
    const rows: Row[] = [];
    const read = (options: Partial<PagedRead>) =>
      fetchPaged({
        table: 'transactions',
        buildPageQuery: () => scope.selectOwned('transactions', 'transaction_id, created_at'),
        cursorField: 'transaction_id',
        onPage: (page) => void rows.push(...page),
        ...options,
      });
    return { world, read, ids: () => rows.map((row) => row.transaction_id) };
  }

  it.each([undefined, 'created_at'])("reads each row once past the server's limit, by %s", async (watermarkField) => {
    const { read, ids } = await setUp(2100);
    // The page asked for is larger than the server gives, so a page shorter than `pageSize` must
    // not be taken for the last.
    const { rowCount } = await read({ watermarkField, pageSize: 1500 });
    // The distinct ids show that no row is missing, and the row count that none came twice.
    expect([rowCount, new Set(ids()).size]).toEqual([2100, 2100]);
  });

  it('stops when the key does not advance', async () => {
    const { world, read } = await setUp(3);
    // A null key leaves no position to go on from. Without the check, the same page could be asked
    // for without end.
    world.addFault({ path: '/rest/v1/transactions', kind: 'badRow', where: {}, values: { transaction_id: null } });
    await expect(read({})).rejects.toThrow('fetchPaged: transaction_id did not advance');
  });
});

describe('cursors', () => {
  const place = { schema: 'company', outletId: 'outlet' };
  const NOW = '2026-03-10T12:00:00.000Z';

  it.each([
    ['moves forward', ['2026-03-01T00:00:00Z', '2026-03-02T00:00:00Z'], '2026-03-02T00:00:00Z'],
    ['never moves back', ['2026-03-02T00:00:00Z', '2026-03-01T00:00:00Z', null], '2026-03-02T00:00:00Z'],
    ['never passes now', ['2030-01-01T00:00:00Z'], NOW],
  ])('a cursor %s, and counts only while there are local rows', async (_, watermarks, expected) => {
    const terminal = await createTestTerminal({ now: () => new Date(NOW) });
    // The saves run one after the other, as each is measured against the cursor that the one
    // before it left.
    for (const watermark of watermarks) await saveSyncCursor(terminal, place, 'transactions', watermark);
    expect(await readSyncCursor(terminal, place, 'transactions', 1)).toBe(expected);
    // The last argument is the number of local rows. With none, the saved cursor is withheld, so
    // that the next read starts from the beginning.
    expect(await readSyncCursor(terminal, place, 'transactions', 0)).toBeNull();
  });

  it.each([
    [86_400_000, false],
    [86_400_001, true],
    [-1, true],
  ])('%i ms after a reconcile the next is due: %s', async (age, due) => {
    // The terminal's clock reads this variable, so raising it later ages the mark: exactly 24
    // hours is not yet due, one millisecond more is, and so is a mark that lies in the future.
    let now = Date.parse(NOW);
    const terminal = await createTestTerminal({ now: () => new Date(now) });
    // A place that was never reconciled is due at once.
    expect(await isReconcileDue(terminal, place)).toBe(true);
    await markReconciled(terminal, place);
    now += age;
    expect(await isReconcileDue(terminal, place)).toBe(due);
  });
});
