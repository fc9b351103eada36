import type { PaymentV2, TransactionV2 } from '@/core/database';
import { isRecord, memberOf, parseJson } from '@/core/json';
import { sumBy } from '@/core/numbers';
import { isCash } from '@/payments/rules/paymentMethods';
import { awaitsStaff, type GatewayAttempt, isUnsettled, NOT_PAID, REFUND_STATUS, tellsOfMoney } from './attempt';
import { GATEWAYS, gatewayOfType, leadingReference, NO_REFERENCES, paymentThrough } from './gateways';

/** Oldest first. Beside the one that staff look at, a bill keeps those that were left while they could be paid. */
export function attemptsOn(bill: Pick<TransactionV2, 'gatewayAttempt'> | undefined): GatewayAttempt[] {
  const stored = parseJson(bill?.gatewayAttempt);
  return Array.isArray(stored) ? stored : [];
}

/** Money that a gateway has taken for a bill that is still open. */
export interface Charge {
  readonly methodId: number;
  readonly amount: number;
  readonly isSplit: boolean;
}

export function chargeOf({ phase, sale, amount }: GatewayAttempt): Charge | undefined {
  return phase === 'paid' && sale
    ? { methodId: sale.methodId, amount, isSplit: sale.checked.terms.isSplit }
    : undefined;
}

/**
 * The gateway's reply, and with it what other terminals need to close the bill or take the rest, should this one be out
 * of touch when its gateway tells the back end. A part is left to its own terminal.
 */
function sharedResponse(attempt: GatewayAttempt, status: string): string {
  const { rawResponse } = attempt.references;
  const isShared = awaitsStaff(attempt) || (status === 'pending' && GATEWAYS[attempt.gateway].answersOnRow);
  const charge = isShared && chargeOf({ ...attempt, phase: 'paid' });
  if (!charge || charge.isSplit) return rawResponse;
  const reply = parseJson(rawResponse);
  return JSON.stringify({ ...(isRecord(reply) && reply), charge });
}

/** The charge that another terminal has told of. */
export function sharedChargeOn(bill: TransactionV2): Charge | undefined {
  if (bill.status !== 'Unpaid' || bill.paymentGatewayTransStatus !== 'Success') return undefined;
  const charge = memberOf(parseJson(bill.paymentGatewayRawResponse), 'charge');
  const [methodId, amount] = [memberOf(charge, 'methodId'), memberOf(charge, 'amount')];
  const isWhole = Number.isSafeInteger(methodId) && Number.isSafeInteger(amount) && Number(amount) > 0;
  return isWhole ? { methodId: Number(methodId), amount: Number(amount), isSplit: false } : undefined;
}

export function gatewayFields(attempt: GatewayAttempt, status: string) {
  const { gateway, references } = attempt;
  const { type, openType = type } = GATEWAYS[gateway];
  return {
    paymentGatewayType: status === 'pending' ? openType : type,
    paymentGatewayTransId: references.transId,
    paymentGatewayOrderId: references.orderId,
    paymentGatewayTransStatus: status,
    paymentGatewayPaymentMethod: references.paymentMethod,
    paymentGatewayRawResponse: sharedResponse(attempt, status),
  };
}

export const NO_GATEWAY_FIELDS = {
  paymentGatewayType: '',
  paymentGatewayTransId: '',
  paymentGatewayOrderId: '',
  paymentGatewayTransStatus: '',
  paymentGatewayPaymentMethod: '',
  paymentGatewayRawResponse: '',
};

/** Whether the bill's gateway fields are about this attempt. */
export function isNamedOn(
  bill: TransactionV2,
  { gateway, references }: Pick<GatewayAttempt, 'gateway' | 'references'>,
): boolean {
  const { name, field } = leadingReference(gateway);
  return references[name] !== '' && bill[field] === references[name];
}

/**
 * Whether the bill was settled with the attempt's money. Where another terminal has done that, only the reference tells
 * it from a second charge.
 */
export function isPaidWith(
  { quarnSubFuncId, payments }: TransactionV2,
  { sale, amount }: { sale: Pick<Charge, 'methodId'> | null; amount: number },
) {
  return quarnSubFuncId.some((id, at) => id === sale?.methodId && payments[at]?.payAmt === amount);
}

/**
 * What a gateway took for a paid bill. Type and references alone say nothing: they stay when the guest has paid otherwise.
 * The amount needs `givesChange` where cash goes by another name.
 */
export function gatewayPaymentOf(bill: TransactionV2, givesChange: (methodName: string) => boolean = isCash) {
  const gateway = gatewayOfType(bill.paymentGatewayType);
  if (!gateway || !tellsOfMoney(bill.paymentGatewayTransStatus)) return undefined;
  const named = paymentThrough(gateway, bill.payments);
  if (!named && bill.paymentGatewayTransStatus?.toLowerCase() !== 'success') return undefined;
  // Corrected since, it goes by another name.
  const payment = named ?? (bill.payments.length === 1 ? bill.payments[0] : undefined);
  const ids = { transId: bill.paymentGatewayTransId ?? '', orderId: bill.paymentGatewayOrderId ?? '' };
  // Of a bill that fell after the charge, the guest has the difference already. Cash beside it gives its own change.
  const cash = bill.payments.filter((other) => other !== payment && givesChange(other.payMethodName));
  const change = Math.max(0, bill.changeAmt - sumBy(cash, ({ payAmt }) => payAmt));
  const amount = (payment?.payAmt || bill.grandTotal) - change;
  const methodId = named && bill.quarnSubFuncId[bill.payments.indexOf(named)];
  const references = { ...NO_REFERENCES, ...ids };
  return { gateway, payment, amount, change, references, methodId, isNamed: named !== undefined };
}
export type GatewayPayment = NonNullable<ReturnType<typeof gatewayPaymentOf>>;

/** Of a second payment, what it is without the charge that the first one was made with too. */
export function withoutSharedCharge(second: TransactionV2, first: TransactionV2): TransactionV2 {
  const [charge, earlier] = [second, first].map((bill) => gatewayPaymentOf(bill));
  if (!charge?.isNamed || !earlier?.isNamed || !isNamedOn(first, charge)) return second;
  const { payments, quarnSubFuncId } = second;
  return {
    ...second,
    ...NO_GATEWAY_FIELDS,
    payments: payments.filter((payment) => payment !== charge.payment),
    quarnSubFuncId: quarnSubFuncId.filter((_, index) => payments[index] !== charge.payment),
    changeAmt: second.changeAmt - charge.change,
  };
}

/** The online payment with which staff closed the bill, and which never came. */
export function missingPaymentOf({ status, payments, paymentGatewayType, paymentGatewayTransStatus }: TransactionV2) {
  const gateway = status === 'Paid' && paymentGatewayTransStatus === NOT_PAID && gatewayOfType(paymentGatewayType);
  return gateway ? paymentThrough(gateway, payments) : undefined;
}

export function refundOf(bill: TransactionV2, payment: GatewayPayment) {
  const { gateway, amount, references, methodId } = payment;
  const attempt = { id: `refund ${bill.id}`, billId: bill.id, currency: bill.currency, gateway, amount, references };
  const startedAt = bill.endDatetime.getTime();
  return { ...attempt, startedAt, phase: 'owed', sale: null, methodId, isLeft: true, isUnwanted: true } as const;
}

/** What staff may have to settle with a gateway: refunds that are not through, and payments taken as unpaid. */
export function openRefundsOf(bill: TransactionV2): GatewayAttempt[] {
  const hasFailed = bill.paymentGatewayTransStatus === REFUND_STATUS.failed;
  const own = attemptsOn(bill).filter((attempt) => isUnsettled(attempt) || attempt.phase === 'refunding');
  // Another terminal may have tried again since, and then the bill says so.
  const open = own.filter((attempt) => attempt.phase !== 'owed' || hasFailed || !isNamedOn(bill, attempt));
  const payment = hasFailed && !open.some((attempt) => isNamedOn(bill, attempt)) ? gatewayPaymentOf(bill) : undefined;
  return payment?.isNamed ? [...open, refundOf(bill, payment)] : open;
}

/** The wallet or card that the gateway reported. It says nothing of the cash or points beside its payment. */
export function walletOf(bill: TransactionV2, payment: PaymentV2): string | undefined {
  const charge = gatewayPaymentOf(bill);
  const isCharged = charge?.isNamed && charge.payment === payment && bill.paymentGatewayTransId !== '';
  return (isCharged && bill.paymentGatewayPaymentMethod) || undefined;
}
