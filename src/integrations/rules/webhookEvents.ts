import type { TransactionV2, TransItemV2 } from '@/core/database';
import type { Webhook, WebhookTrigger } from '@/core/store';
import type { Announcement, BillChange } from '@/sales/operations/announcements';
import { isWebAddress } from './addresses';

/** About the line when there is one, else about the bill. */
export interface WebhookEvent {
  trigger: WebhookTrigger;
  bill: TransactionV2;
  line?: TransItemV2;
}

const REPORTED_CHANGES: readonly BillChange[] = ['totals', 'remark', 'refundRemark'];

const updated = (bill: TransactionV2): WebhookEvent => ({ trigger: 'Transaction updated', bill });

export function webhookEventsOf(heard: Announcement): WebhookEvent[] {
  switch (heard.type) {
    case 'lineCreated':
      return [{ trigger: 'Item created', bill: heard.bill, line: heard.line }];
    case 'lineChanged':
      return [{ trigger: 'Item updated', bill: heard.bill, line: heard.line }];
    case 'linesVoided':
      if (heard.cause !== 'itself') return [];
      return heard.lines.map((line) => ({ trigger: 'Item deleted', bill: heard.bill, line }));
    case 'billOpened':
      return [{ trigger: 'Transaction created', bill: heard.bill }];
    case 'billChanged':
      return REPORTED_CHANGES.includes(heard.change) ? [updated(heard.bill)] : [];
    case 'billSettled':
      return heard.origin === 'grab' ? [] : [updated(heard.bill)];
    case 'billMerged':
      return [updated(heard.bill), updated(heard.target)];
    case 'billVoided':
    case 'billRefunded':
    case 'billMoved':
      return [updated(heard.bill)];
    default:
      return [];
  }
}

export function listensTo({ isActive, triggerType, urlLink }: Webhook, trigger: WebhookTrigger): boolean {
  return isActive && triggerType.toLowerCase() === trigger.toLowerCase() && isWebAddress(urlLink);
}
