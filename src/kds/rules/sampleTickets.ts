/*
 * Makes up kitchen tickets with fixed dishes, for tests and demonstrations. buildTestTicket fills
 * in a complete ticket, and buildDemoTicket calls it and then overrides the order type, line marks
 * and flags.
 */
import { type KdsTicket, type KdsTicketItem, makeTicketId } from './ticket';

const DISHES = [
  { name: 'Nasi Lemak Ayam', secondaryName: '椰浆饭', qty: 2, modifiers: [{ name: 'Extra sambal' }], note: 'No egg' },
  { name: 'Teh Tarik', secondaryName: '拉茶', qty: 1, modifiers: [{ name: 'Less sugar' }], note: '' },
  { name: 'Roti Canai', secondaryName: '', qty: 3, modifiers: [], note: '' },
];

const DEMO_ORDERS = [
  ['T3', 'dine_in'],
  ['T7', 'dine_in'],
  ['No. 12', 'takeaway'],
  ['No. 15', 'pickup'],
  ['T1', 'dine_in'],
  ['No. 16', 'delivery'],
] as const;

/**
 * Without a seed the ids come from the milliseconds of `now`, so two tickets of the same moment
 * and stations would share them.
 */
interface TestTicketInput {
  stations: readonly string[];
  source: KdsTicket['source'];
  label?: string;
  seed?: string;
  now: Date;
}

export function buildTestTicket({ stations, source, label = 'TEST', seed, now }: TestTicketInput): KdsTicket {
  const transactionId = `test-${seed ?? now.getTime()}`;
  const items = DISHES.map(
    (dish, index): KdsTicketItem => ({
      lineId: `${transactionId}-${index + 1}`,
      ...dish,
      kpNo: 0,
      voided: false,
      changed: [],
      course: null,
      prepTimeSec: null,
    }),
  );
  // The ticket id is derived from these, so the lines have to be built first.
  const lineIds = items.map(({ lineId }) => lineId);
  return {
    ticketId: makeTicketId(transactionId, lineIds, stations),
    rev: 1,
    source,
    stations: stations.toSorted(),
    order: {
      transactionId,
      receiptNo: 'TEST',
      label,
      type: 'dine_in',
      tableName: label,
      headCount: 2,
      operator: source.deviceName,
      remark: '',
      createdAt: now.toISOString(),
    },
    items,
    flags: { isTest: true, isAddOn: false, rush: false },
    ext: {},
  };
}

/** Looks like a real order. The second is an add-on, the third has a voided line, the fourth a changed one. */
export function buildDemoTicket(index: number, stations: readonly string[], now: Date): KdsTicket {
  // The index wraps round the list: 7 % 6 = 1 gives T7 again. The add-on, voided and changed marks
  // compare the index itself, so ticket 7 has none of them.
  const [label, type] = DEMO_ORDERS[index % DEMO_ORDERS.length] ?? DEMO_ORDERS[0];
  const source = { posId: 'DEMO', deviceName: 'Demo' };
  // The index in the seed keeps the tickets of one batch apart, since they may share the same
  // `now`.
  const ticket = buildTestTicket({ stations, source, label, seed: `demo-${now.getTime()}-${index}`, now });
  return {
    ...ticket,
    order: { ...ticket.order, type },
    items: ticket.items.map((item, position) => ({
      ...item,
      voided: index === 2 && position === 0,
      changed: index === 3 && position === 1 ? ['qty'] : [],
    })),
    flags: { ...ticket.flags, isTest: false, isAddOn: index === 1 },
  };
}
