import { formatErrorMessage } from '@/core/errors';
import { createSerialRunner } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { onAnnouncing } from '@/sales/operations/announcements';
import { assignIdOf, namesOfStoredOrder, ORDER_STATUS } from '../rules/grabFoodOrders';
import { ForwarderRefusal, type GrabFoodClient } from './grabFoodClient';

const RETRY_INTERVAL_MS = 60_000;
/** The forwarder does not know the order, or will not have it refunded. Asking again changes nothing. */
const FINAL_REFUSALS = [400, 404, 409, 410, 422];

const logFailure = (error: unknown) =>
  console.error('[Refund] GrabFood order status update error:', formatErrorMessage(error));

/** Stores a notice with each refund of a GrabFood order, and repeats it until the forwarder has answered. */
export function startGrabFoodRefunds(terminal: Terminal, client: GrabFoodClient): () => void {
  const { db, backend } = terminal;
  const rounds = createSerialRunner();

  async function sendWaiting(): Promise<void> {
    if (!db.isOpen || !backend.isAppOnline()) return;
    for (const { orderId, assignId } of db.query('GrabFoodRefundNotice').all()) {
      try {
        await client.updateOrderStatus(assignId, orderId, ORDER_STATUS.refunded);
      } catch (error) {
        logFailure(error);
        if (!(error instanceof ForwarderRefusal && FINAL_REFUSALS.includes(error.status))) continue;
      }
      if (db.isOpen) db.write((tx) => tx.delete('GrabFoodRefundNotice', orderId));
    }
  }

  const send = () => void rounds.runFull(() => sendWaiting().catch(logFailure));

  send();
  return stopAll(
    onAnnouncing(terminal, (tx, heard) => {
      if (heard.type !== 'billRefunded') return;
      const { id: orderId } = namesOfStoredOrder(heard.bill.grabDetails);
      if (!orderId) return;
      tx.upsert('GrabFoodRefundNotice', { orderId, assignId: assignIdOf(tx.get('OutletV2', heard.bill.outletId)) });
      tx.afterCommit(send);
    }),
    backend.onOnlineChange(send),
    every(RETRY_INTERVAL_MS, send),
  );
}
