import { asObject, asText } from '../http';
import type { Payment } from './ledger';
import { findMerchant } from './merchants';
import { basicCredentials, type GatewayRoute, pictureAddress } from './route';

const gateway = 'Midtrans';
const STATUSES = { open: 'pending', paid: 'settlement', refused: 'deny', expired: 'expire', cancelled: 'cancel' };

const refusal = (status_code: string, status_message: string) => ({ status_code, status_message });

function describe({ id, reference, state }: Payment) {
  const ids = { transaction_id: id, order_id: reference };
  return { status_code: '200', ...ids, payment_type: 'qris', transaction_status: STATUSES[state] };
}

export const midtrans: GatewayRoute = (call, scene) => {
  const [isOwn, orderId = '', action] =
    /^\/v2\/(?:charge|([^/]+)\/(status|cancel|refund\/online\/direct))$/.exec(call.path) ?? [];
  if (!isOwn) return undefined;
  const merchant = findMerchant(scene.store, { secret_key: basicCredentials(call)[0] });
  if (!merchant) return refusal('401', 'Unknown server key');
  if (call.method !== (action === 'status' ? 'GET' : 'POST')) return refusal('405', 'Method not allowed');
  const { ledger } = scene;
  const body = asObject(call.body);

  if (!action) {
    const { order_id, gross_amount } = asObject(body.transaction_details);
    if (!/^[\w~.-]+$/.test(asText(order_id)) || !/^\d+$/.test(asText(gross_amount)))
      return refusal('400', 'Invalid order');
    const values = {
      merchant: merchant.id,
      reference: asText(order_id),
      amount: Number(gross_amount),
      currency: 'IDR',
    };
    const payment = ledger.open({ gateway, ...values }, 60 * Number(asObject(body.custom_expiry).expiry_duration));
    if (!payment) return refusal('406', 'The order id has been used');
    const url = pictureAddress(scene, payment.id);
    const actions = ['generate-qr-code', 'generate-qr-code-v2'].map((name) => ({ name, url }));
    return { ...describe(payment), status_code: '201', actions };
  }
  const payment = ledger.find({ gateway, merchant: merchant.id, reference: decodeURIComponent(orderId) });
  if (!payment) return refusal('404', 'No such payment');
  if (action === 'cancel' && !ledger.end(payment, 'cancelled')) return refusal('412', 'The payment has ended');
  const objection = action.startsWith('refund') && ledger.refund(payment, Number(body.amount));
  return objection ? refusal('412', objection) : describe(payment);
};
