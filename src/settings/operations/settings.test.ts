/*
 * Runs the mode switches, the deletion of all bills and the preparation of customer display media
 * against terminals made for each test. The mode tests sell through the ordinary sales operations,
 * call the settings operation, and then read the database or the store back, since a change can
 * touch saved bills, the open bill and its cart. The deletion tests use a simulated back end in
 * which faults can be planted before the call. The media test works on real files in the folders
 * of an in-process shell.
 */
import fs from 'node:fs';
import path from 'node:path';
import { connectInProcessShell } from '@app/inProcessShell';
import { order, pay, setUpCafe, table } from '@tests/support/cafe';
import { addOperator } from '@tests/support/operators';
import { samplePos } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { BILLS_PATH, LINES_PATH, openTwoTerminals, push } from '@tests/support/twoTerminals';
import { describe, expect, onTestFinished, test } from 'vitest';
import { baseName, toFileUrl } from '@/core/desktop';
import { toNativePath } from '@/core/desktop/paths';
import { ENABLE_AUTOTABLE_DAILY_SEQUENCE, LOGIN_USER } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { leaveBill, openQuickBill, openTrans } from '@/sales/operations/openBill';
import { deleteAllBills } from './deleteAllBills';
import { prepareExternalDisplayMedia } from './displayMedia';
import { switchPos, switchQuickService, switchTestingMode } from './modes';

const RICE = { itemId: 'rice', qty: 1 };

/**
 * Adds a second POS, so that the tests have one to switch to; POS1 is the one selected at the
 * start.
 */
async function openCafe() {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  terminal.db.write((tx) => tx.create('PosDetailsV2', samplePos({ POSID: 'POS2', POSTitle: 'Bar', id_int: 2 })));
  return terminal;
}

const billIds = ({ db }: Terminal) => db.query('TransactionV2').keys();
/**
 * Gives one id per line rather than per bill. Compared beside billIds, it shows whether a deleted
 * bill has left lines behind.
 */
const linesBillIds = ({ db }: Terminal) =>
  db
    .query('TransItemV2')
    .all()
    .map((line) => line.transactionId);

/**
 * Within toMatchObject an array must still match in length, so a single leftover cart line fails
 * this.
 */
function expectNoOpenBill({ store }: Terminal) {
  expect(store.getState()).toMatchObject({ openTrans: { transactionId: '' }, cartList: { cartItems: [] } });
}

describe('modes', () => {
  test.each(['open', 'held'])(
    'the end of testing mode takes the unpaid test bills, and the cart of one that is %s',
    async (how) => {
      const cafe = await openCafe();
      const real = order(cafe, 1, RICE);
      switchTestingMode(cafe, true);
      // Of the four bills, the one from before testing mode and this paid one must stay; those of
      // tables 3 and 4 are unpaid test bills and must go.
      const paid = order(cafe, 2, RICE);
      pay(cafe);
      order(cafe, 3, RICE);
      order(cafe, 4, RICE);
      // This dish is not submitted, so the bill of table 4 has both a saved line and a cart, and
      // the two must go together.
      addToCart(cafe, RICE);
      if (how === 'held') leaveBill(cafe);

      switchTestingMode(cafe, false);
      expect([billIds(cafe), linesBillIds(cafe)]).toEqual([
        [real, paid],
        [real, paid],
      ]);
      expectNoOpenBill(cafe);
      // The table of a removed test bill can be ordered on again, and the new bill is a real one.
      expect(cafe.db.get('TransactionV2', order(cafe, 4, RICE))?.isTest).toBe(false);
    },
  );

  test('a real bill and its cart outlast testing mode', async () => {
    const cafe = await openCafe();
    const transactionId = order(cafe, 1, RICE);
    addToCart(cafe, RICE);
    // Both directions are run, because neither the start nor the end of the mode may clear an
    // unpaid real bill or its unsent dish.
    for (const isOn of [true, false]) switchTestingMode(cafe, isOn);
    expect(cafe.store.getState()).toMatchObject({ openTrans: { transactionId }, cartList: { cartItems: [RICE] } });
  });

  test.each<[string, (cafe: Terminal) => unknown]>([
    ['testing mode begins', (cafe) => switchTestingMode(cafe, true)],
    ['quick service ends', (cafe) => switchQuickService(cafe, false)],
    ['the POS changes', (cafe) => switchPos(cafe, 'POS2')],
  ])('the empty quick draft goes when %s', async (_, change) => {
    const cafe = await openCafe();
    switchQuickService(cafe, true);
    openQuickBill(cafe);
    // The draft has no dishes at this point. With a dish in its cart it would stay, as the next
    // test shows for the end of quick service.
    change(cafe);
    expect(billIds(cafe)).toEqual([]);
  });

  test('dishes being chosen stay on their order when quick service ends, and out of the next table', async () => {
    const cafe = await openCafe();
    switchQuickService(cafe, true);
    const { billId } = openQuickBill(cafe);
    addToCart(cafe, RICE);
    switchQuickService(cafe, false);
    expect(cafe.store.getState()).toMatchObject({
      openTrans: { transactionId: billId },
      cartList: { transactionId: billId, cartItems: [RICE] },
    });
    // Opening another table hands the earlier bill and its unsent lines back as `dropped`, instead
    // of carrying them into the new order.
    expect(openTrans(cafe, table(2)).dropped).toMatchObject({ bill: { id: billId }, lines: [RICE] });
  });

  test('quick service begins with numbers that nobody else gets that day, and staff may turn that off', async () => {
    const cafe = await openCafe();
    const { dispatch, getState } = cafe.store;
    const isDaily = () => getState().generalSetting.isEnabled_autoTableDailySequence;
    // Dispatched twice: first so that the setting is known to be off before quick service begins,
    // then as the staff's own choice, which opening a quick bill must not undo.
    const reuse = ENABLE_AUTOTABLE_DAILY_SEQUENCE({ isEnabled_autoTableDailySequence: false });
    dispatch(reuse);
    switchQuickService(cafe, false);
    expect(isDaily()).toBe(false);
    switchQuickService(cafe, true);
    expect(isDaily()).toBe(true);
    dispatch(reuse);
    openQuickBill(cafe);
    expect(isDaily()).toBe(false);
  });

  test("only the operator's own open bills hold the POS", async () => {
    const cafe = await openCafe();
    switchQuickService(cafe, true);
    const { billId } = openQuickBill(cafe);
    addToCart(cafe, RICE);
    submitCart(cafe, billId);
    // The submitted bill blocks a move to POS2, while choosing the POS that is already selected
    // still counts as a success.
    expect([switchPos(cafe, 'POS2'), switchPos(cafe, 'POS1')]).toEqual([false, true]);
    expect(cafe.store.getState().generalSetting.isSelected_POSID).toBe('POS1');

    // Only the login changes here. The bill of the previous user is not touched, and it no longer
    // stands in the way.
    cafe.store.dispatch(LOGIN_USER({ userName: 'Ben', userToken: '2' }));
    expect(switchPos(cafe, 'POS2')).toBe(true);
    expect(cafe.store.getState().generalSetting).toMatchObject({
      isSelected_POSID: 'POS2',
      isSelected_POSTitle: 'Bar',
    });
  });
});

describe('deleting all bills', () => {
  test('uploads first, lets a refused bill go, keeps a payment under way, and numbers on', async () => {
    const { a, world, remoteBills } = await openTwoTerminals();
    const [paying, sent, refused] = [order(a, 1, RICE), order(a, 2, RICE), order(a, 3, RICE)];
    // This attempt is what marks the bill as having a payment under way, so it is the one that
    // must outlast the deletion.
    a.db.write((tx) => tx.update('TransactionV2', paying, { gatewayAttempt: '[{}]' }));
    addToCart(a, RICE);
    // The back end turns away this one row and takes the others. Such a refusal does not stop the
    // deletion, unlike the failures in the next test.
    world.addFault({ path: BILLS_PATH, kind: 'refuseRow', where: { transaction_id: refused } });
    // The cursor stands for sync progress kept outside the database, which has to go along with
    // the bills.
    await a.storage.setItem('sync:cursor:any', 'then');

    expect(await deleteAllBills(a)).toBe('deleted');
    expect(remoteBills().map((bill) => bill.transaction_id)).toEqual([paying, sent]);
    expect([billIds(a), linesBillIds(a)]).toEqual([[paying], [paying]]);
    expect(await a.storage.getItem('sync:cursor:any')).toBeNull();
    expectNoOpenBill(a);
    // Receipt numbers go on from the three bills above, although two of those are no longer
    // stored: the next one ends in 4, not in 1 or 2.
    expect(a.db.get('TransactionV2', order(a, 4, RICE))?.receiptNo).toMatch(/-0000004$/);
  });

  test.each([
    { path: BILLS_PATH, method: 'POST', kind: 'drop' },
    { path: LINES_PATH, method: 'POST', kind: 'status', status: 503 },
    { path: BILLS_PATH, method: 'GET', kind: 'status', status: 403 },
  ] as const)('deletes nothing after $kind on $method $path', async (fault) => {
    const { a, world } = await openTwoTerminals();
    const billId = order(a, 1, RICE);
    world.addFault(fault);
    // A dropped connection, a failed write of the lines and a refused read each leave the upload
    // unconfirmed, so the bill keeps its line.
    expect(await deleteAllBills(a)).toBe('notUploaded');
    expect(linesBillIds(a)).toEqual([billId]);
  });

  test('deletes nothing offline, or for a cashier', async () => {
    const { a } = await openTwoTerminals();
    const { billId } = openTrans(a, table(1));
    // The bill is pushed beforehand, so that being offline is the only thing left to prevent the
    // deletion.
    await push(a);
    await a.setNetwork('down');
    expect(await deleteAllBills(a)).toBe('notUploaded');

    await a.setNetwork('up');
    const outletId = a.store.getState().generalSetting.selectedOutlet_id;
    // With operators enabled for the outlet, the logged-in operator's rights count. The network is
    // back up, so the answer is now about permission and not about the upload.
    a.db.write((tx) => tx.update('OutletV2', outletId, { isEnableOperator: true }));
    addOperator(a.db, { pin: '1111', operatorNo: 7, operatorName: 'Ben' });
    a.store.dispatch(LOGIN_USER({ userName: 'Ben', userToken: '7' }));
    expect(await deleteAllBills(a)).toBe('notAllowed');
    expect(billIds(a)).toEqual([billId]);
  });
});

test("the display's media folder holds the newest file, and a failure loses nothing", async () => {
  const shell = connectInProcessShell();
  onTestFinished(shell.dispose);
  // The clock moves on by 1000 before each file is added, and the stored name carries that time:
  // the first file gets 2000, the second 3000, the third 4000.
  let time = 1000;
  const terminal = await createTestTerminal({ now: () => new Date(time) });
  const stored = () => terminal.store.getState().displaySettings;
  const folder = () => fs.readdirSync(path.join(shell.paths.caches, 'external-display-media'));
  function add(file: string, type = '') {
    time += 1000;
    return prepareExternalDisplayMedia(terminal, { uri: toFileUrl(file), fileName: baseName(file), type });
  }
  function fileNamed(name: string) {
    // Each file contains its own name, so the content read at the end tells which source it was
    // copied from.
    fs.writeFileSync(path.join(shell.folder, name), name);
    return path.join(shell.folder, name);
  }

  await add(fileNamed('clip'), 'video/mp4');
  expect([folder(), stored().externalDisplayMediaType]).toEqual([['external-display-2000.mp4'], 'video']);
  // The space, "#" and "%" would break a file address that was not escaped, and without a MIME
  // type the kind has to come from the upper-case suffix.
  await add(fileNamed('Menu #1 100%.JPG'));
  // Adds the stored file itself once more. Its source lies in the very folder whose old file is
  // replaced, so it must be copied before that one is removed.
  await add(toNativePath(stored().externalDisplayMediaUri));
  // Two unsupported kinds and a file that does not exist. Each must reject and leave both the
  // folder and the stored settings at the file from 4000.
  for (const file of [fileNamed('logo.svg'), fileNamed('menu.pdf'), path.join(shell.folder, 'gone.png')])
    await expect(add(file)).rejects.toThrow();

  expect([folder(), stored().externalDisplayMediaType]).toEqual([['external-display-4000.jpg'], 'image']);
  expect(fs.readFileSync(toNativePath(stored().externalDisplayMediaUri), 'utf8')).toBe('Menu #1 100%.JPG');
});
