/*
 * Drives the store's reducers through their public actions and compares the resulting state. Most
 * tests hand a list of actions to `after`, which plays them in order on a new store, and hold the
 * outcome against `initial` or against the state that fewer actions give. Tests that need to
 * dispatch further, or to read an identity in between, seed a store with such a state instead. No
 * store is shared between tests, so their order does not matter.
 */
import type { UnknownAction } from '@reduxjs/toolkit';
import { cartLine, destination, peer, printer, punch, webhook } from '@tests/support/storeRecords';
import { describe, expect, test } from 'vitest';
import * as app from '.';

/**
 * Comparing other stores with this one works only while nothing random is in a new store's state;
 * the kitchen identity is therefore made by an action.
 */
const initial = app.createAppStore().getState();

/**
 * The state it returns can also be passed to `createAppStore`, to go on from there.
 */
function after(...actions: UnknownAction[]) {
  const store = app.createAppStore();
  for (const action of actions) store.dispatch(action);
  return store.getState();
}

describe('the whole store', () => {
  test('an action takes only the fields it names and leaves other slices alone', () => {
    // The language is a field that the currency action must ignore, although the same slice might
    // hold one.
    const payload = { currency: 'IDR', language: 'cn' };
    const { generalSetting, ...others } = after(app.SET_CURRENCY(payload));
    expect(generalSetting).toEqual({ ...initial.generalSetting, currency: 'IDR' });
    // With the changed slice put back, any other difference is a side effect on another slice.
    expect({ ...others, generalSetting: initial.generalSetting }).toEqual(initial);
  });

  test('signing out forgets all but the punches, and the kitchen link has a new identity at once', () => {
    const store = app.createAppStore(
      after(
        app.SET_USER_ID({ userId: 'u1' }),
        app.LOGIN_OUTLET({ outletName: 'a@example.test', outletToken: 'u1' }),
        app.SET_LANGUAGE({ language: 'ms' }),
        app.ADD_SAVED_PRINTER(printer('10.0.0.5')),
        app.ADD_PUNCH(punch('p1')),
        app.ADD_PUNCH(punch('p2')),
        app.REMOVE_PUNCHES(['p2']),
        app.ENSURE_KDS_IDENTITY(),
        app.ADD_KDS_PEER(peer('till')),
      ),
    );
    const { deviceId } = store.getState().kds;

    store.dispatch(app.LOGOUT_OUTLET());
    // This step keeps the user id; only the full reset below forgets it.
    expect(store.getState().outletAuth).toEqual({ ...initial.outletAuth, userId: 'u1', newLogin: false });

    // Of the two punches `p2` was already removed, so `p1` alone has to outlive the reset.
    store.dispatch(app.RESET_REDUX());
    expect(store.getState()).toEqual({
      ...initial,
      attendance: { pending: [punch('p1')] },
      kds: {
        ...initial.kds,
        deviceId: expect.stringMatching(/^dev-[0-9a-z]{16,}$/),
        pairCode: expect.stringMatching(/^\d{6}$/),
      },
    });
    // The old id would match the pattern above as well, so that it is a new one needs its own
    // check.
    expect(store.getState().kds.deviceId).not.toBe(deviceId);
  });

  test("leaving a bill drops its member and vouchers and keeps the outlet's settings", () => {
    // The cart line is among what stays: leaving a bill does not empty the cart here.
    const kept = [app.SET_POINTS_RATE(3), app.SET_VOUCHER_PRIORITY('campaign-order'), app.ADD_CART_ITEM(cartLine('a'))];
    const store = app.createAppStore(
      after(
        ...kept,
        app.SET_OPEN_TRANSACTION({ transactionId: 'bill' }),
        app.SET_LOGGED_IN_MEMBER('m1'),
        app.SET_CREDIT_SELECTED(true),
        app.SET_MEMBERSHIP_POINTS_USED(40),
        app.SET_MEMBERSHIP_POINTS_DISCOUNT(400),
        app.SET_CASHBACK_SELECTED(true),
        app.SET_CASHBACK_DISCOUNT_CENTS(100),
        app.SET_VOUCHER_DISCOUNT_CENTS(200),
        app.SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS(300),
        app.SET_VOUCHER_CREDIT(50),
        app.SET_VOUCHER_MULTIPLIER(2),
        app.SET_SELECTED_VOUCHER_ID('v1'),
      ),
    );
    app.clearOpenBillState(store);
    // The expected state comes from the kept actions alone, so a bill field that is not cleared
    // shows up as a difference.
    expect(store.getState()).toEqual(after(...kept));
  });
});

describe('menu and cart', () => {
  test('a sales category id given as text is stored as a number', () => {
    const { generalState } = after(app.SET_SALES_CATEGORY({ salesCategoryId: '7', salesCategoryName: 'Takeaway' }));
    expect(generalState).toEqual({ salesCategoryId: 7, salesCategoryName: 'Takeaway' });
  });

  test("the operator's order keeps its places, takes new items at the end and holds no pictures", () => {
    // Each item brings a picture so that the result can show it was dropped.
    const items = (...ids: string[]) => ids.map((id) => ({ id, imageUrl: 'data:image/png;base64,AAAA' }));
    // Category 1 goes from c, a, b to c, a, b, d: the update leaves c in its place, appends d and
    // does not drop the items it omits. Removing a, with the category given as text, leaves c, b,
    // d. The removal for category 0 touches nothing, so category 2 keeps its a.
    const { resortItem } = after(
      app.SET_RESORT_ITEMS_LIST({ categoryNo: 1, items: items('c', 'a', 'b') }),
      app.SET_UPDATE_RESORT_ITEMS_LIST({ categoryNo: 1, items: items('d', 'c') }),
      app.SET_UPDATE_RESORT_ITEMS_LIST({ categoryNo: 2, items: items('a') }),
      app.REMOVE_RESORT_ITEM({ categoryId: '1', itemId: 'a' }),
      app.REMOVE_RESORT_ITEM({ categoryId: '0', itemId: 'a' }),
    );
    expect(resortItem.items).toEqual({ 1: [{ id: 'c' }, { id: 'b' }, { id: 'd' }], 2: [{ id: 'a' }] });
  });

  // The owner is set between the two lines, so adding the second must not reset it.
  const filledCart = [
    app.ADD_CART_ITEM(cartLine('a')),
    app.SET_CART_OWNER({ transactionId: 'bill' }),
    app.ADD_CART_ITEM(cartLine('b')),
  ];

  test('an update replaces a line in its place and never adds one', () => {
    const changed = { ...cartLine('a'), qty: 3 };
    // Line c is not in the cart, so its update has to be ignored.
    const { cartList } = after(...filledCart, app.UPDATE_CART_ITEM(changed), app.UPDATE_CART_ITEM(cartLine('c')));
    expect(cartList.cartItems).toEqual([changed, cartLine('b')]);
  });

  test('the cart belongs to its bill until it is empty', () => {
    const [removeA, removeB] = [app.REMOVE_CART_ITEM({ id: 'a' }), app.REMOVE_CART_ITEM({ id: 'b' })];
    expect(after(...filledCart, removeA).cartList).toEqual({ cartItems: [cartLine('b')], transactionId: 'bill' });
    // Removing the last line releases the bill just as clearing the cart does.
    expect(after(...filledCart, removeA, removeB).cartList).toEqual(initial.cartList);
    expect(after(...filledCart, app.CLEAR_CART_ITEM()).cartList).toEqual(initial.cartList);
  });
});

describe('checkout', () => {
  const record = (quarnSubFuncId: number, paidAmountInputted = 100) => ({
    quarnSubFuncId,
    paidAmountInputted,
    hasChange: false,
  });
  const enter = (...ids: number[]) => app.SET_INPUTTED_PAID_AMOUNT(ids.map((id) => record(id)));
  // Without an amount, undefined reaches `record` and its default of 100 applies.
  const update = (id: number, amount?: number) => app.UPDATE_PAID_AMOUNT(record(id, amount));

  // In the first row, the list with 1 replaces 0 and 3 but not the record -98, which stays in
  // front. In the second, 0 takes the amount 7 where it stands, while -98 is not there yet and
  // goes to the end.
  test.each([
    ["payments by the outlet's methods leave member credit", [update(-98), enter(0, 3), enter(1)], '-98:100 1:100'],
    ['a payment changes in its place', [enter(0, 1), update(0, 7), update(-98)], '0:7 1:100 -98:100'],
    ['a record is removed by id', [enter(1), update(-98), app.REMOVE_PAID_AMOUNT(-98)], '1:100'],
  ])('%s', (_name, actions, expected) => {
    const { records } = after(...actions).paymentPaidAmount;
    // Joined into one text, the records are compared in their order too.
    expect(records.map((paid) => `${paid.quarnSubFuncId}:${paid.paidAmountInputted}`).join(' ')).toBe(expected);
  });

  // The two ids differ so that the cases below can tell which one an action looks at.
  const [a, b] = [
    { id: 'a', _id: 'oa', qty: 1 },
    { id: 'b', _id: 'ob', qty: 1 },
  ];
  // An update finds its item by `id` and a removal by `_id`. Given the other id, both leave the
  // items as they are, yet the payments are emptied all the same.
  test.each([
    [app.ADD_SPLIT_TRANSITEM(b), [a, b]],
    [app.UPDATE_SPLIT_TRANSITEM({ id: 'a', qty: 2 }), [{ ...a, qty: 2 }]],
    [app.UPDATE_SPLIT_TRANSITEM({ id: 'oa', qty: 2 }), [a]],
    [app.REMOVE_SPLIT_TRANSITEM('oa'), []],
    [app.REMOVE_SPLIT_TRANSITEM('a'), [a]],
  ])('a change of the split empties the payments (%#)', (action, splitTransItem) => {
    // The payment is entered after the first item, because adding an item would empty it again.
    expect(after(app.ADD_SPLIT_TRANSITEM(a), enter(1), action).paymentPaidAmount).toMatchObject({
      records: [],
      splitTransItem,
    });
  });

  test('a summary does not inherit the figures of the one before', () => {
    const figures = { pointsDiscountCents: 1, voucherDiscountCents: 2, cashbackDiscountCents: 3, voucherBaseCents: 4 };
    const first = app.SET_PRICE_SUMMARY({ ...initial.priceSummary, ...figures });
    // Neither null nor undefined may let the 3 and 4 of the first summary through.
    const second = app.SET_PRICE_SUMMARY({
      ...initial.priceSummary,
      cashbackDiscountCents: null,
      voucherBaseCents: undefined,
    });
    expect(after(first, second).priceSummary).toEqual(initial.priceSummary);
    // Clearing zeroes the points and voucher discounts only; the cashback of 3 and the base of 4
    // stay.
    expect(after(first, app.CLEAR_DISCOUNT_CENTS()).priceSummary).toMatchObject({
      ...figures,
      pointsDiscountCents: 0,
      voucherDiscountCents: 0,
    });
  });

  test('the member and the vouchers are cleared apart', () => {
    const chosen = [app.SET_LOGGED_IN_MEMBER('m1'), app.SET_CREDIT_SELECTED(true), app.SET_VOUCHER_DISCOUNT_CENTS(200)];
    // The credit choice goes with the member, while the voucher discount of 200 stays.
    expect(after(...chosen, app.CLEAR_LOGGED_IN_MEMBER()).membership).toEqual({
      ...initial.membership,
      voucherDiscountCents: 200,
    });
    // The other way round, the member stays; the credit choice is dropped by this action too.
    expect(after(...chosen, app.RESET_MEMBERSHIP_SESSION()).membership).toEqual({
      ...initial.membership,
      loggedInMemberId: 'm1',
    });
  });

  test("the outlet's membership settings replace the tiers and leave the storage expiry", () => {
    // Undefined tiers must remove the tier set before, not leave it. The payload also spreads the
    // initial membership, so the 30 days survive only if the action passes over the expiry.
    const { membership } = after(
      app.SET_CREDIT_BONUS_TIERS([{ threshold: 100, bonus: 10 }]),
      app.SET_DEFAULT_ITEM_EXPIRY_DAYS(30),
      app.SET_MEMBERSHIP_SETTINGS({ ...initial.membership, pointsEarnRate: 5, creditBonusTiers: undefined }),
    );
    expect(membership).toEqual({ ...initial.membership, pointsEarnRate: 5, defaultItemExpiryDays: 30 });
  });

  test('stored items add up and leave when none is left', () => {
    const item = (itemId: string, qty: number) => ({ itemId, itemName: itemId, qty, expiryDate: null });
    // Gin comes to 1 + 2 = 3 in one entry; rum falls to 1 - 1 = 0 and its entry disappears.
    const { membership } = after(
      ...[item('gin', 1), item('rum', 1), item('gin', 2)].map((one) =>
        app.DEPOSIT_STORED_ITEM({ memberId: 'm1', ...one }),
      ),
      app.REDEEM_STORED_ITEM({ memberId: 'm1', itemId: 'rum', qty: 1 }),
    );
    expect(membership.memberStoredItems).toEqual({ m1: [item('gin', 3)] });
  });
});

describe('connections', () => {
  test('of two printers at one address, an edit changes the first and a removal takes both', () => {
    const added = ['a', 'a', 'b'].map((address) => app.ADD_SAVED_PRINTER(printer(address)));
    const addresses = (action: UnknownAction) =>
      after(...added, action).savedPrinterSlice.printers.map(({ address }) => address);
    expect(addresses(app.UPDATE_SAVED_PRINTER({ originalAddress: 'a', printer: printer('c') }))).toEqual([
      'c',
      'a',
      'b',
    ]);
    // An edit of an unknown address does not add the printer.
    expect(addresses(app.UPDATE_SAVED_PRINTER({ originalAddress: 'x', printer: printer('c') }))).toEqual([
      'a',
      'a',
      'b',
    ]);
    expect(addresses(app.REMOVE_SAVED_PRINTER_BY_IP('a'))).toEqual(['b']);
  });

  // With two webhooks, index 2 is just past the end and changes nothing. A copy goes to the end,
  // not beside its original. Index -1 must be refused explicitly, as `splice` would count it from
  // the end and take b.
  test.each([
    [app.UPDATE_WEBHOOK_ITEM({ index: 1, item: webhook('c') }), ['a', 'c']],
    [app.UPDATE_WEBHOOK_ITEM({ index: 2, item: webhook('c') }), ['a', 'b']],
    [app.DUPLICATE_WEBHOOK_ITEM({ index: 0 }), ['a', 'b', 'a (Copy)']],
    [app.DUPLICATE_WEBHOOK_ITEM({ index: 2 }), ['a', 'b']],
    [app.REMOVE_WEBHOOK_ITEM(0), ['b']],
    [app.REMOVE_WEBHOOK_ITEM(-1), ['a', 'b']],
  ])('webhooks go by position (%#)', (action, titles) => {
    const { webHookData } = after(app.ADD_WEBHOOK_ITEM(webhook('a')), app.ADD_WEBHOOK_ITEM(webhook('b')), action);
    expect(webHookData.items.map(({ titleName }) => titleName)).toEqual(titles);
  });

  test('the kitchen identity is made once; a new code forgets the paired terminals only', () => {
    const store = app.createAppStore(
      after(
        app.ENSURE_KDS_IDENTITY(),
        app.ADD_KDS_PEER(peer('till')),
        app.UPSERT_KDS_DESTINATION(destination('grill')),
      ),
    );
    const { kds } = store.getState();
    store.dispatch(app.ENSURE_KDS_IDENTITY());
    // The very same object, not just an equal one, so selectors on this slice see no change.
    expect(store.getState().kds).toBe(kds);

    // The dispatched action carries the new code, so the expected state can be built from it.
    const { payload: pairCode } = store.dispatch(app.REGENERATE_KDS_PAIR_CODE());
    expect(store.getState().kds).toEqual({ ...kds, pairCode, peers: [] });
  });

  test('a screen paired again keeps its place, a terminal moves to the end', () => {
    // Pairing screens a, b, c, a gives a, b, c, and c is then removed. Terminals a, b, a end as b,
    // a, because a repeated one is taken out and appended.
    const { kds } = after(
      ...['a', 'b', 'c', 'a'].map((id) => app.UPSERT_KDS_DESTINATION(destination(id))),
      app.UPDATE_KDS_DESTINATION({ kdsId: 'b', changes: { port: 1 } }),
      app.REMOVE_KDS_DESTINATION('c'),
      ...['a', 'b', 'a'].map((id) => app.ADD_KDS_PEER(peer(id))),
      app.TOUCH_KDS_PEER({ posDeviceId: 'b', lastSeen: 'later', lastIp: '10.0.0.9', name: '' }),
      app.TOUCH_KDS_PEER({ posDeviceId: 'stranger', lastSeen: 'later' }),
    );
    expect(kds.destinations).toEqual([destination('a'), { ...destination('b'), port: 1 }]);
    // The empty name does not overwrite the known one, and the stranger's sign of life does not
    // add a terminal.
    expect(kds.peers).toEqual([{ ...peer('b'), lastSeen: 'later', lastIp: '10.0.0.9' }, peer('a')]);
  });

  test('station settings are laid over one another', () => {
    // The name set locally survives remote settings that lack it. Empty settings change no field,
    // so the 4 columns stay, but their time is still recorded.
    const { kds } = after(
      app.SET_KDS_STATION({ name: 'Grill' }),
      app.APPLY_REMOTE_KDS_STATION({ settings: { columns: 4 }, updatedAt: 'first' }),
      app.APPLY_REMOTE_KDS_STATION({ settings: {}, updatedAt: 'second' }),
    );
    expect(kds).toMatchObject({
      station: { ...app.DEFAULT_KDS_STATION, name: 'Grill', columns: 4 },
      remoteSettingsAt: 'second',
    });
  });
});
