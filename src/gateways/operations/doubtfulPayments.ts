import type { DatabaseReader, TransactionV2 } from '@/core/database';
import { isInDoubt } from '../rules/attempt';
import { attemptsOn, isNamedOn } from '../rules/billFields';
import { type Gateway, gatewayOfType, leadingReference } from '../rules/gateways';
import { belongsToPart } from './attempts';
import { chargeFor } from './gatewayPayment';

interface DoubtfulPayment {
  gateway: Gateway;
  amount?: number;
  reference: string;
}

/** A success that the back end was told of, with too little about it to enter the payment. */
function toldByRow(db: DatabaseReader, bill: TransactionV2): DoubtfulPayment[] {
  const gateway = gatewayOfType(bill.paymentGatewayType);
  if (!gateway || bill.paymentGatewayTransStatus?.toLowerCase() !== 'success') return [];
  const isKnown = chargeFor(db, bill.id) || attemptsOn(bill).some((attempt) => isNamedOn(bill, attempt));
  if (isKnown || belongsToPart(db, bill)) return [];
  return [{ gateway, reference: bill.paymentGatewayTransId || bill[leadingReference(gateway).field] || '' }];
}

/** What the guest may have paid online for an open bill: to be looked into before he is asked for other money. */
export function doubtfulPaymentsOn(db: DatabaseReader, bill: TransactionV2, isOnline: boolean): DoubtfulPayment[] {
  const own = attemptsOn(bill).filter((attempt) => isInDoubt(attempt, isOnline));
  const named = own.map(({ gateway, amount, references: { transId, orderId } }) => ({
    ...{ gateway, amount },
    reference: transId || orderId,
  }));
  return [...named, ...toldByRow(db, bill)];
}
