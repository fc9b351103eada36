/*
 * Checks which set of screens follows from which facts. Each case starts from a new store,
 * dispatches its facts in order and reads the frame state, so no case depends on another.
 */
import { expect, test } from 'vitest';
import { createAppStore, LOGIN_OUTLET, LOGIN_USER, SET_KDS_DEVICE_MODE, SET_NEW_LOGIN } from '@/core/store';
import { frameStateOf } from './frameState';

/**
 * The operator's token is the text "0", which is truthy and so counts as signed in. The outlet's
 * empty token does not.
 */
const FACTS = {
  outlet: LOGIN_OUTLET({ outletName: 'owner@example.com', outletToken: 'user-1' }),
  nameAlone: LOGIN_OUTLET({ outletName: 'owner@example.com', outletToken: '' }),
  operator: LOGIN_USER({ userName: 'Aida', userToken: '0' }),
  synced: SET_NEW_LOGIN({ newLogin: false }),
  kitchenMode: SET_KDS_DEVICE_MODE('kds'),
};

// The kitchen cases show the order of the checks: without its first sync a kitchen screen is
// treated like a till, so it is signed out until there is an operator and then shows the first
// sync.
test.each<[(keyof typeof FACTS)[], string]>([
  [['nameAlone', 'operator', 'synced'], 'signedOut'],
  [['outlet', 'synced'], 'signedOut'],
  [['outlet', 'operator'], 'firstSync'],
  [['outlet', 'operator', 'synced'], 'selling'],
  [['kitchenMode', 'synced'], 'signedOut'],
  [['kitchenMode', 'outlet'], 'signedOut'],
  [['kitchenMode', 'outlet', 'operator'], 'firstSync'],
  [['kitchenMode', 'outlet', 'synced'], 'kitchen'],
])('%j → %s', (facts, frame) => {
  const store = createAppStore();
  for (const fact of facts) store.dispatch(FACTS[fact]);
  expect(frameStateOf(store.getState())).toBe(frame);
});
