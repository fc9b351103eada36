/*
 * Talks to the order forwarder over HTTP with a bearer token, and checks the answers it reads
 * before handing them on. Each method goes through ask, which logs in when no token is held and
 * repeats a call once after a 401. The token lives in the client's closure, so the bridge's cycles
 * and its refunds share one login by sharing one client.
 */
import * as v from 'valibot';
import { OfflineGuardError } from '@/core/backend';
import { parseJson } from '@/core/json';
import type { Terminal } from '@/core/terminal';
import { addressBelow, isPrivateLine } from '../rules/addresses';
import { ORDER_STATUS } from '../rules/grabFoodOrders';

const LIMIT_MS = 30_000;

const Token = v.object({ access_token: v.pipe(v.string(), v.nonEmpty()) });
const Explained = v.object({ message: v.string() });
/**
 * A missing order_flag reads as a mark that is not set, but an answer without "response" throws.
 */
const Heartbeat = v.object({ response: v.object({ order_flag: v.optional(v.unknown()) }) });
/**
 * Only a literal true counts, bare or as hasNewOrder. Any other answer with a success status means
 * that nothing more waits.
 */
const MoreOrders = v.union([v.literal(true), v.object({ hasNewOrder: v.literal(true) })]);
const Listing = v.object({ response: v.object({ orders: v.array(v.unknown()) }) });

/**
 * Carries the HTTP status, so a caller can tell an answer that refuses from a call that got none.
 */
export class ForwarderRefusal extends Error {
  constructor(
    failure: string,
    readonly status: number,
  ) {
    super(`${failure} (HTTP ${status})`);
  }
}

export type GrabFoodClient = ReturnType<typeof createGrabFoodClient>;

/** The terminal's account at the order forwarder. Every call throws on failure, which must never pass for "no orders". */
export function createGrabFoodClient({ backend, config, fetch }: Terminal) {
  const base = config.GRAB_FORWARDER_BASE_URL;
  let token: string | undefined;

  async function send(address: string, request: RequestInit) {
    if (!backend.isAppOnline()) throw new OfflineGuardError();
    if (!isPrivateLine(base)) throw new Error('GRAB_FORWARDER_BASE_URL is not an https address');
    // A redirect fails the call, so the login and token go to no address but the configured one.
    // The time limit covers reading the body as well.
    const response = await fetch(address, { ...request, redirect: 'error', signal: AbortSignal.timeout(LIMIT_MS) });
    return { ok: response.ok, status: response.status, body: parseJson(await response.text()) };
  }

  async function logIn(): Promise<string> {
    const form = { username: config.GRAB_FORWARDER_USERNAME, password: config.GRAB_FORWARDER_PASSWORD };
    const { ok, body } = await send(addressBelow(base, 'token'), {
      method: 'POST',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded', Accept: 'application/json' },
      body: new URLSearchParams(form).toString(),
    });
    // A success status without a usable token is a failure too. The forwarder's own message is
    // preferred where it gives one.
    if (!ok || !v.is(Token, body)) throw new Error(v.is(Explained, body) ? body.message : 'Token fetch failed');
    token = body.access_token;
    return token;
  }

  async function ask(failure: string, method: 'GET' | 'POST', address: string, content?: object): Promise<unknown> {
    const sendWith = (bearer: string) =>
      send(address, {
        method,
        headers: { Authorization: `Bearer ${bearer}`, ...(content && { 'Content-Type': 'application/json' }) },
        body: content && JSON.stringify(content),
      });
    const first = await sendWith(token ?? (await logIn()));
    // A 401 brings one new login and one repetition. If that is refused as well, its status ends
    // up in the error, and there is no loop.
    const { ok, status, body } = first.status === 401 ? await sendWith(await logIn()) : first;
    if (!ok) throw new ForwarderRefusal(failure, status);
    return body;
  }

  const ordersOf = (assignId: string, ...path: string[]) => addressBelow(base, 'orders', assignId, ...path);

  return {
    /** Whether the mark is set that says orders are waiting. */
    async checkHeartbeat(assignId: string): Promise<boolean> {
      const body = await ask('Heartbeat failed', 'GET', ordersOf(assignId, 'heart-beat'));
      return Boolean(v.parse(Heartbeat, body).response.order_flag);
    },
    /** Clears that mark, and gives whether orders are waiting all the same. */
    async updateHeartbeat(assignId: string): Promise<boolean> {
      return v.is(MoreOrders, await ask('Heartbeat update failed', 'POST', ordersOf(assignId, 'heart-beat-update')));
    },
    async fetchOrders(assignId: string): Promise<unknown[]> {
      const address = `${ordersOf(assignId)}?order_status=${ORDER_STATUS.waiting}`;
      return v.parse(Listing, await ask('Fetch orders failed', 'GET', address)).response.orders;
    },
    async updateOrderStatus(assignId: string, orderId: string, order_status: number): Promise<void> {
      // The answer's content is not looked at: a success status is enough, and anything else
      // throws.
      await ask('Update failed', 'POST', ordersOf(assignId, 'update-order-status', orderId), { order_status });
    },
  };
}
