/*
 * Plays a forwarder that passes delivery orders to terminals. A test places an order, which raises
 * the flag of its assignment. A terminal logs in for a token, polls the flag, lowers it, lists
 * orders by status and reports new statuses. All state lives in the closure of one start, and
 * queued faults are applied before or after the real answer.
 */
import { randomUUID } from 'node:crypto';
import { type Answer, asObject, type Call, type JsonObject } from '../http';
import { refusal, startService } from './service';

export const FORWARDER_ACCOUNT = { username: 'demo-terminal', password: 'demo password & more' };
export const DEMO_GRAB_OUTLET_ID = '4-LANTERN';

/**
 * Each order starts in this status, and counts as new until a terminal reports another.
 */
const WAITING = 20;

interface OrderedItem {
  plu: string;
  quantity?: number;
  price?: number;
  remark?: string;
  modifiers?: string[];
}

interface GrabOrder {
  items?: OrderedItem[];
  number?: string;
  outletId?: string;
  assignId?: string;
  /** Put into the order as they are, over what it would hold. */
  fields?: JsonObject;
}

type ForwarderCall = 'token' | 'heartbeat' | 'heartbeatUpdate' | 'listing' | 'status';
/** "loseAnswer" does what was asked first. */
type ForwarderFault = 'refuse' | 'unauthorized' | 'silent' | 'text' | 'loseAnswer';

const SOME_DINNER: OrderedItem[] = [{ plu: '301', quantity: 2, price: 1490, remark: 'No peanuts', modifiers: ['M1'] }];

/**
 * Each pattern is tested against method and path together, and its groups become the assignment
 * and order id, in that order. A group cannot hold a slash, so the listing does not catch the
 * heartbeat paths.
 */
const CALLS: [ForwarderCall, RegExp][] = [
  ['token', /^POST \/token$/],
  ['heartbeat', /^GET \/orders\/([^/]+)\/heart-beat$/],
  ['heartbeatUpdate', /^POST \/orders\/([^/]+)\/heart-beat-update$/],
  ['listing', /^GET \/orders\/([^/]+)$/],
  ['status', /^POST \/orders\/([^/]+)\/update-order-status\/([^/]+)$/],
];

/** The service between GrabFood and the terminals. A new order sets its assignment's flag, and nothing else does. */
export async function startForwarder() {
  // `statuses` is a history: the last entry is the current status, and the first is the
  // forwarder's own rather than a report.
  const orders: { assignId: string; order: JsonObject; statuses: number[] }[] = [];
  const flagged = new Set<string>();
  const tokens = new Set<string>();
  const faults: [ForwarderCall, ForwarderFault][] = [];
  // Bills outlive a restart of the demo and these orders do not, so the ids must not begin anew.
  const firstId = Date.now();

  const inStatus = (assignId: string, status: number) =>
    orders.filter((held) => held.assignId === assignId && held.statuses.at(-1) === status).map(({ order }) => order);

  function logIn({ username, password }: JsonObject): Answer {
    const isKnown = username === FORWARDER_ACCOUNT.username && password === FORWARDER_ACCOUNT.password;
    if (!isKnown) return refusal(401, 'Wrong user name or password');
    const access_token = randomUUID();
    // Kept with its prefix, so that the whole authorization header can be looked up as it comes.
    tokens.add(`Bearer ${access_token}`);
    return { status: 200, body: { access_token } };
  }

  function answer(name: ForwarderCall, call: Call, [assignId = '', orderId]: string[]): Answer {
    if (name === 'token') return logIn(asObject(call.body));
    if (!tokens.has(call.headers.authorization ?? '')) return refusal(401, 'Not authenticated');
    switch (name) {
      case 'heartbeat':
        return { status: 200, body: { response: { order_flag: flagged.has(assignId) } } };
      case 'heartbeatUpdate':
        // Lowering the flag does not touch the orders. After one new order the flag turns false
        // here, yet `hasNewOrder` stays true until a status other than the waiting one is
        // reported.
        flagged.delete(assignId);
        return { status: 200, body: { hasNewOrder: inStatus(assignId, WAITING).length > 0 } };
      // Without `order_status` in the query, Number(null) asks for status 0.
      case 'listing':
        return {
          status: 200,
          body: { response: { orders: inStatus(assignId, Number(call.query.get('order_status'))) } },
        };
      case 'status': {
        // The id in the path is text while a generated one is a number, hence the conversion. Both
        // ids must match, so an order is not found under another assignment.
        const held = orders.find((one) => one.assignId === assignId && String(one.order.order_id) === orderId);
        held?.statuses.push(Number(asObject(call.body).order_status));
        return held ? { status: 200, body: {} } : refusal(404, 'No such order');
      }
    }
  }

  const service = await startService((call) => {
    const asked = `${call.method} ${call.path}`;
    const [name, pattern] = CALLS.find(([, pattern]) => pattern.test(asked)) ?? [];
    if (!name) return refusal(404, 'Not found');
    // Takes the oldest fault queued for this kind of call and leaves those for other kinds in
    // place. It is used up even if the call itself would have been refused.
    const due = faults.findIndex(([faulty]) => faulty === name);
    const fault = due < 0 ? undefined : faults.splice(due, 1)[0]?.[1];
    if (fault === 'silent') return fault;
    if (fault === 'text') return { text: 'Under maintenance' };
    if (fault === 'refuse' || fault === 'unauthorized') return refusal(fault === 'refuse' ? 500 : 401, 'Refused');
    // The call is carried out before the line is cut, so a status report counts although the
    // terminal gets no answer. slice(1) drops the full match and keeps the groups.
    const answered = answer(name, call, pattern?.exec(asked)?.slice(1).map(decodeURIComponent) ?? []);
    return fault === 'loseAnswer' ? 'cut' : answered;
  });

  const controls = {
    /** Without details, a dinner at the demo's first outlet. Gives the order's id. */
    placeGrabOrder({ items = SOME_DINNER, number, outletId, assignId = '2', fields }: GrabOrder = {}): string {
      // Quantity 1 and price 1000 stand in when an item names none.
      const order_items = items.map(({ plu, quantity = 1, price = 1000, remark = null, modifiers = [] }) => ({
        plu_number: plu,
        quantity,
        price,
        item_remark: remark,
        sub_items: modifiers.map((plu_number) => ({ plu_number })),
      }));
      // The default dinner gives 1490 * 2 = 2980. Modifiers add nothing, and a `fields` entry
      // named `other_info` replaces this sum altogether.
      const subtotal = order_items.reduce((sum, { price, quantity }) => sum + price * quantity, 0);
      // `fields` is spread last so that it wins, even over the id. That is why the id returned
      // below is read from the finished order.
      const order = {
        order_id: firstId + orders.length,
        order_number: number ?? `GF-${101 + orders.length}`,
        external_outlet_id: outletId ?? DEMO_GRAB_OUTLET_ID,
        order_items,
        other_info: { price: { subtotal, tax: 0 }, currency: { code: 'MYR' } },
        ...fields,
      };
      orders.push({ assignId, order, statuses: [WAITING] });
      // Orders must be stored under the same assignment as the flag, or a terminal would see the
      // flag and list nothing.
      flagged.add(assignId);
      return String(order.order_id);
    },
    /** For each order, oldest first, the statuses that terminals have reported. */
    grabOrderReports: () => orders.map(({ statuses }) => statuses.slice(1)),
    isGrabFlagSet: (assignId = '2') => flagged.has(assignId),
    // Terminals that hold a token get 401 from then on, until they log in again.
    expireForwarderTokens: () => tokens.clear(),
    /** Befalls the next call of that kind, once. */
    addForwarderFault: (call: ForwarderCall, fault: ForwarderFault) => void faults.push([call, fault]),
    forwarderRequests: service.requests,
  };
  return { service, controls };
}
