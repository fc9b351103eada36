/*
 * Damages the stored state of a terminal between two runs and checks that its sales survive and
 * reach the right company. The first test goes through the storage folder one file at a time, with
 * a sale made offline before each damage and a push after the restart. The others each take one
 * case: an unreadable sign-in file, missing settings, and a sign-in that does not fit the records.
 * A terminal is closed before its files are touched, and the next one opens the same folder.
 */
import fs from 'node:fs';
import path from 'node:path';
import { demoId, SHARED_SCHEMA } from '@standins/index';
import { order, pay, setUpCafe } from '@tests/support/cafe';
import {
  createTestTerminal,
  openSignedInTerminal,
  signIn,
  startTestStandins,
  type TestTerminal,
} from '@tests/support/terminal';
import { expect, test, vi } from 'vitest';
import { isOutletSignedIn, SET_NEW_LOGIN, SET_OUTLET, SET_POSID } from '@/core/store';
import { cleanStart } from '@/sales/operations/cleanStart';
import { handleBootstrapAuthSyncSupabase, handleSyncDataSupabase } from '@/sync/operations/runs/fullPull';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { loginOutlet } from './outletLogin';
import { logoutOutlet, matchAccountToRecords } from './outletLogout';
import { chooseMissing, chooseOutlet } from './workplace';

/**
 * The current version of a state ends in .value and the one before it in .previous, so a.value has
 * a.previous beside it.
 */
const CURRENT = /\.value$/;

const DAMAGES: Record<string, (file: string) => void> = {
  // Both versions go, or the earlier one would stand in for the lost one. With force, a file that
  // has no earlier version yet raises no error.
  gone(file) {
    for (const version of [file, file.replace(CURRENT, '.previous')]) fs.rmSync(version, { force: true });
  },
  // What it held before takes its place.
  'cut short': (file) => fs.truncateSync(file, Math.floor(fs.statSync(file).size / 2)),
};

test.each(Object.entries(DAMAGES))(
  'with any one state file %s, every offline sale arrives once, for its own company',
  async (_how, damage) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const world = await startTestStandins();
    // In the shared schema both accounts write into the same tables, where a mix-up would go through.
    const [own, other] = [SHARED_SCHEMA, SHARED_SCHEMA].map((schema) => world.addCompany({ schema }));
    if (!own || !other) throw new Error('There are no companies');
    const login = (terminal: TestTerminal, { email, password }: typeof own) =>
      loginOutlet(terminal, { username: email, password });
    // The terminal checks the network at once, so that the next step does not run on what it knew
    // before the change.
    const setNetwork = async (terminal: TestTerminal, state: 'up' | 'down') => {
      world.setNetwork(state);
      await terminal.backend.checkNetwork();
    };

    let terminal = await createTestTerminal({ world });
    await signIn(terminal, own);
    await matchAccountToRecords(terminal);
    setUpCafe(terminal);
    const { folder } = terminal.shell;
    const storage = path.join(folder, 'storage');
    const sold: string[] = [];
    const damaged = new Set<string>();
    // Reads the folder anew each time, so a file that first appears in a later round gets its turn
    // too. The loop ends when each current file has been damaged once.
    const nextFile = () => fs.readdirSync(storage).find((name) => CURRENT.test(name) && !damaged.has(name));

    await terminal.persistence.flush();
    for (let file = nextFile(); file; file = nextFile()) {
      // Sold offline, the bill exists on this disk alone when the file is damaged.
      await setNetwork(terminal, 'down');
      order(terminal, 1, { itemId: 'rice', qty: 1 });
      sold.push(pay(terminal).id);
      await terminal.close();

      damage(path.join(storage, file));
      damaged.add(file);
      terminal = await createTestTerminal({ world, folder });
      await matchAccountToRecords(terminal);
      cleanStart(terminal);
      await setNetwork(terminal, 'up');

      // The size already counts this round's file: the first round gives 1 and skips this, the
      // second gives 2 and lets the other company sign in between. Files with outlet in their name
      // get this in any round.
      if (damaged.size % 2 === 0 || file.includes('outlet')) {
        // The damage may have ended the sign-in already. If not, the logout runs offline, so the
        // new sale cannot go up on the way out and has to wait on the disk.
        if (isOutletSignedIn(terminal.store.getState().outletAuth)) {
          await setNetwork(terminal, 'down');
          await logoutOutlet(terminal);
          await setNetwork(terminal, 'up');
        }
        await login(terminal, other);
        expect(terminal.db.query('TransactionV2').count(), file).toBe(0);
        // A bill of the first company that had slipped through would go up here under the wrong
        // account, which the check on the other company's rows below would show.
        await pushUnsyncedDataSupabase(terminal);
        await logoutOutlet(terminal);
      }
      // The outlet's sign-in and the back end's session can be lost separately, and the push is
      // made with both in place.
      const { outletAuth } = terminal.store.getState();
      if (!isOutletSignedIn(outletAuth) || !(await terminal.backend.supabaseClient.auth.getSession()).data.session)
        await login(terminal, own);
      await pushUnsyncedDataSupabase(terminal);
      // The sales of earlier rounds stay in the list, so after the third round three ids must have
      // arrived. Sorting leaves the order of arrival open, while a bill sent twice would still
      // make the lists differ.
      const arrived = world.rows(own, 'transactions').map(({ transaction_id }) => transaction_id);
      expect(arrived.toSorted(), file).toEqual(sold.toSorted());
      expect(world.rows(own, 'transaction_items'), file).toHaveLength(sold.length);
      expect(world.rows(other, 'transactions'), file).toEqual([]);

      // The damage or the change of account may have cost the outlet, the POS or the menu, which
      // are put back for the next round's sale.
      terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: own.outletId, selectedOutlet_name: 'Cafe' }));
      terminal.store.dispatch(SET_POSID({ isSelected_POSID: own.posId, isSelected_POSTitle: own.posId }));
      if (!terminal.db.query('ItemV2').exists()) setUpCafe(terminal);
    }
    // Shows that the loop really reached these three files, since a round that never ran would
    // pass unnoticed.
    expect([...damaged].join()).toMatch(/backend-session.*outlet%41uth.*user%41uth/);
  },
  60_000,
);

test('an outlet that is complete on the disk sells without a network, whatever the sign-in file says', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const world = await startTestStandins();
  const terminal = await createTestTerminal({ world });
  await loginOutlet(terminal, { username: world.demo.email, password: world.demo.password });
  await handleBootstrapAuthSyncSupabase(terminal);
  chooseOutlet(terminal, world.demo.outletId);
  await terminal.persistence.flush();
  await handleSyncDataSupabase(terminal);
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: false }));
  await terminal.close();
  const { folder } = terminal.shell;
  // JSON that breaks off after a key, so the file cannot be parsed.
  fs.writeFileSync(path.join(folder, 'storage', 'store%3aoutlet%41uth.value'), '{"userId":');

  world.setNetwork('down');
  const restarted = await createTestTerminal({ world, folder });
  // At first the terminal takes its first sync to be due. With the network down,
  // matchAccountToRecords can put that right from the disk alone.
  expect(restarted.store.getState().outletAuth.newLogin).toBe(true);
  await matchAccountToRecords(restarted);
  expect(restarted.store.getState().outletAuth).toMatchObject({ outletToken: world.demo.userId, newLogin: false });
});

test('without its settings, the terminal proposes the outlet and the POS of its last sale, and sells without a network', async () => {
  const world = await startTestStandins();
  const terminal = await openSignedInTerminal(world, { ...world.demo, posId: 'POS2' });
  await handleSyncDataSupabase(terminal);
  await matchAccountToRecords(terminal);
  order(terminal, 1, { itemId: demoId('item', 'Nasi Lemak'), qty: 1 });
  await terminal.close();
  const { folder } = terminal.shell;
  DAMAGES.gone?.(path.join(folder, 'storage', 'store%3ageneral%53etting.value'));

  world.setNetwork('down');
  const restarted = await createTestTerminal({ world, folder });
  await matchAccountToRecords(restarted);
  expect(restarted.store.getState().userAuth.userName).toBe('');
  chooseMissing(restarted);
  expect(restarted.store.getState()).toMatchObject({
    outletAuth: { newLogin: false },
    generalSetting: { selectedOutlet_id: world.demo.outletId, isSelected_POSID: 'POS2' },
  });
});

test('a stored sign-in of another account than that of the records ends there, and costs neither its sales', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const world = await startTestStandins();
  const [own, other] = [world.addCompany(), world.addCompany()];
  const terminal = await createTestTerminal({ world });
  await signIn(terminal, own);
  await matchAccountToRecords(terminal);
  setUpCafe(terminal);
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });

  // There is no logout in between, so the database still holds the first account's bill when the
  // second one signs in.
  await signIn(terminal, other);
  await matchAccountToRecords(terminal);

  expect(isOutletSignedIn(terminal.store.getState().outletAuth)).toBe(false);
  await loginOutlet(terminal, { username: other.email, password: other.password });
  expect(terminal.db.query('TransactionV2').keys()).toEqual([]);
  await logoutOutlet(terminal);
  await loginOutlet(terminal, { username: own.email, password: own.password });
  expect(terminal.db.query('TransactionV2').keys()).toEqual([billId]);
});
