/*
 * Builds complete store records for tests that need a valid shape but care about little of its
 * content. Each builder takes the one value that tells records apart and fills in the rest with
 * constants, so two calls with the same argument give equal but separate objects.
 */
import type { CartLine, KdsDestination, KdsPeer, PendingPunch, SavedPrinter, Webhook } from '@/core/store';

/**
 * One fixed instant for all the records, so comparisons do not depend on the clock.
 */
const NOON = '2026-03-01T12:00:00.000Z';

/**
 * The amounts agree with each other: 350 × 1 without modifiers, discounts or taxes gives the
 * subtotal of 350. A test that overrides the price or quantity has to override the subtotal too.
 */
export const cartLine = (id: string): CartLine => ({
  id,
  _id: `object-${id}`,
  itemId: 'kopi',
  pluNo: '101',
  titleName: 'Kopi',
  desc: '',
  categoryNo: 1,
  isDiscountable: true,
  price: 350,
  qty: 1,
  modifiers: [],
  modifiersSubtotal: 0,
  modifierDetails: [],
  subtotal: 350,
  itemDiscFeat: 0,
  itemDiscParam: 0,
  itemDiscAmount: 0,
  taxDtls: [],
  noteRemarks: '',
  salesCategoryId: 1,
  salesCategoryName: 'Dine In',
  billDiscFeat: 0,
  billDiscParam: 0,
  billDiscAmount: 0,
  startDatetime: NOON,
  endDatetime: NOON,
  status: 'Unpaid',
});

export const printer = (address: string): SavedPrinter => ({
  address,
  port: '9100',
  logicalName: '["Receipt Printer"]',
  modelName: 'Local IP',
});

export const webhook = (titleName: string): Webhook => ({
  titleName,
  urlType: 'POST',
  urlLink: `https://hooks.example.test/${titleName}`,
  isActive: true,
  triggerType: 'Item created',
  jsonSettings: [],
});

export const punch = (id: string): PendingPunch => ({
  id,
  companySchema: 'app_public',
  ownedUserId: 'u1',
  operatorId: 'op1',
  operatorName: 'Mei',
  outletId: 'o1',
  punchType: 'in',
  punchedAt: NOON,
  posId: '1',
});

/**
 * The token is derived from the id, so destinations with different ids also differ in their
 * tokens.
 */
export const destination = (kdsId: string): KdsDestination => ({
  kdsId,
  name: 'Kitchen',
  ip: '10.0.0.7',
  port: 9310,
  token: `token-of-${kdsId}`,
  role: 'prep',
  logicalNames: [],
  orderTypes: [],
  alsoPrint: false,
  fallbackSeconds: 20,
  pairedAt: NOON,
});

export const peer = (posDeviceId: string): KdsPeer => ({
  posDeviceId,
  name: 'Counter',
  token: `token-of-${posDeviceId}`,
  pairedAt: NOON,
  lastSeen: NOON,
  lastIp: '10.0.0.2',
});
