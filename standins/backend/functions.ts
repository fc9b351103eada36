import { type Answer, asObject, asText, type Json, type JsonObject } from '../http';
import { Records } from './records';
import type { Store } from './store';

/** Sends a realtime event to the terminals of these outlets. */
export type Announce = (outletIds: string | string[], event: string, data: Json) => void;

/** The gateway reports how a payment ended: its bill is found through the index, marked, and the outlet is told. */
function revenueMonsterNotify(body: JsonObject, store: Store, announce: Announce): Answer {
  const data = asObject(body.data);
  const orderId = asText(asObject(data.order).id);
  const status = asText(data.status);
  const schema = new Records(store).first('payments_index', { order_id: orderId })?.schema;
  const outcome = {
    paymentGateway_transId: asText(data.transactionId),
    paymentGateway_transStatus: status === 'SUCCESS' ? 'Success' : 'Failed',
    paymentGateway_paymentMethod: asText(data.method),
  };
  const [bill] = schema
    ? new Records(store, { schema }).update('transactions', { paymentGateway_orderId: orderId }, outcome)
    : [];
  if (!bill) return { status: 404, body: { error: 'Unknown order' } };

  const { transaction_id, outlet_id } = bill;
  const notice = { transaction_id, orderId: transaction_id, status, gateway: 'Revenue Monster' };
  announce(outlet_id ?? [], 'payment_status_updated', notice);
  return { status: 200, body: { ok: true } };
}

/** The server functions under "/functions/v1/". */
export const FUNCTIONS = new Map([['revenue-monster-notify', revenueMonsterNotify]]);
