/*
 * Sends orders and their changes to a kitchen display over HTTP. Every request goes through
 * `send`; `ask` adds the reading of the answer and a notice when the status is a refusal. A new
 * order deals with its own failed request, whereas the updates leave that to their caller.
 */
import * as v from 'valibot';
import type { TransactionV2, TransItemV2 } from '@/core/database';
import { parseJson } from '@/core/json';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { addressBelow } from '../rules/addresses';
import {
  childAdditionBody,
  type LineChange,
  lineUpdateBodies,
  newOrderBody,
  orderUpdateBody,
  receiptRefOf,
} from '../rules/druvexMessages';

/**
 * Milliseconds for each single request, the reading of its answer included.
 */
const LIMIT_MS = 8000;
const FAILED = 'Druvex KDS Webhook Failed!';
const FAILED_AT_CHILD = 'Druvex KDS Webhook Failed at adding modifier!';

const Patched = v.object({ results: v.looseObject({}) });

function report(title: string, cause: unknown): void {
  console.error(title, cause);
  showNotice({ title, alertType: 'error' });
}

/** The calls to the display at `endpoint`. The two updates throw when no readable answer comes. */
export function createDruvexClient({ fetch, config }: Terminal, endpoint: string) {
  async function send(method: 'POST' | 'PATCH', path: string[], body: object) {
    // The path goes in as separate parts, so that a reference holding "1/2 hot?" stays one part of
    // the address.
    const response = await fetch(addressBelow(endpoint, 'api', ...path), {
      method,
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${config.EXTERNAL_KDS_TOKEN}` },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(LIMIT_MS),
    });
    return { ok: response.ok, status: response.status, text: await response.text() };
  }

  // A refusal is reported and does not throw. A successful status with a body that is not JSON
  // does throw.
  async function ask(...request: Parameters<typeof send>): Promise<unknown> {
    const { ok, status, text } = await send(...request);
    if (ok) return JSON.parse(text);
    report(FAILED, `HTTP ${status}`);
    return parseJson(text);
  }

  const itemPath = (salesRef: string) => ['item', 'patchBySalesRef', salesRef];

  return {
    async sendKDSNewOrder(bill: TransactionV2, lines: readonly TransItemV2[], isGuestOrder: boolean): Promise<void> {
      await ask('POST', ['order', 'add'], newOrderBody(bill, lines, isGuestOrder)).catch((error) =>
        report(FAILED, error),
      );
    },

    async updateKDSOrder(order: TransactionV2, holder: TransactionV2): Promise<void> {
      await ask('PATCH', ['table', 'patchByReceiptNo', receiptRefOf(order)], orderUpdateBody(order, holder));
    },

    // The line goes first, since adding a child needs the `results` of its answer. Without them
    // the children are left alone. Removed children come before current ones, each request waiting
    // for the last.
    async updateKDSTransItem(change: LineChange): Promise<void> {
      const { line, removed, current } = lineUpdateBodies(change);
      const answer = await ask('PATCH', itemPath(change.sent._id), line);
      if (!v.is(Patched, answer)) return;
      for (const child of removed) await send('PATCH', itemPath(child.SalesRef), child);
      for (const child of current) {
        // The display may not know this child yet, as with a new note: when the patch is refused,
        // the child is added instead.
        if ((await send('PATCH', itemPath(child.SalesRef), child)).ok) continue;
        const added = await send('POST', ['item', 'add'], childAdditionBody(child, answer.results));
        if (!added.ok) report(FAILED_AT_CHILD, `HTTP ${added.status}`);
      }
    },
  };
}

export type DruvexClient = ReturnType<typeof createDruvexClient>;
