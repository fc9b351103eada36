import { transItemsOf } from '@/core/database';
import { webhookLogger } from '@/core/desktop';
import { formatErrorMessage } from '@/core/errors';
import { createTurnsBySubject } from '@/core/serialRunner';
import type { Webhook } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { waitAtMost } from '@/core/timers';
import { onAnnouncements } from '@/sales/operations/announcements';
import { withoutKeys, withoutLogin } from '../rules/addresses';
import { listensTo, type WebhookEvent, webhookEventsOf } from '../rules/webhookEvents';
import { offeredOfBill, offeredOfLine, webhookBody } from '../rules/webhookFields';

const METHODS_WITH_BODY = ['POST', 'PUT', 'PATCH'];
/** A call is never given up, but the next one about its bill waits no longer than this. */
const LONGEST_WAIT_MS = 8000;

async function call({ fetch }: Terminal, webhook: Webhook, trigger: string, body: string): Promise<void> {
  const method = webhook.urlType.toUpperCase();
  const address = withoutKeys(webhook.urlLink);
  try {
    void webhookLogger.info(`Webhook API Start: ${webhook.titleName} - ${trigger}`);
    const { address: target, headers } = withoutLogin(webhook.urlLink);
    const response = await fetch(target, {
      method,
      headers: { 'Content-Type': 'application/json', ...headers },
      body: METHODS_WITH_BODY.includes(method) ? body : undefined,
    });
    void webhookLogger.info(`Webhook API Sent, HTTP method: ${method}`);
    const text = await response.text();
    if (!response.ok) throw new Error(response.statusText || `HTTP ${response.status}`);
    const isJson = text !== '' && response.headers.get('content-type')?.includes('application/json');
    void webhookLogger.info(`Webhook sent to ${address}:`, isJson ? JSON.parse(text) : text);
  } catch (error) {
    const reason = formatErrorMessage(error).replaceAll(webhook.urlLink, address);
    void webhookLogger.error(`Failed to send webhook to ${address}: ${reason}`);
    console.error(`Failed to fetch from ${address}:`, reason);
  }
}

/** Tells the outlet's own web services of lines and bills. Nothing is kept for later, and staff see no failure. */
export function startWebhooks(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  const inTurn = createTurnsBySubject();

  /** The bodies are made at once: by a call's turn the bill may have changed again. */
  function sendWebHook({ trigger, bill, line }: WebhookEvent): void {
    const webhooks = store.getState().webHookData.items.filter((webhook) => listensTo(webhook, trigger));
    if (webhooks.length === 0 || bill.isTest || !backend.isAppOnline()) return;
    const offered = line ? offeredOfLine(line, bill) : offeredOfBill(bill, transItemsOf(db, bill.id).all());
    for (const webhook of webhooks) {
      const body = webhookBody(webhook.jsonSettings, offered);
      if (!body) continue;
      const send = () => waitAtMost(LONGEST_WAIT_MS, call(terminal, webhook, trigger, body));
      void inTurn(`${bill.id} ${webhook.urlLink}`, send);
    }
  }

  return onAnnouncements(terminal, (heard) => {
    for (const event of webhookEventsOf(heard)) sendWebHook(event);
  });
}
