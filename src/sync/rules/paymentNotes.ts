import type { PaymentV2, TransactionV2 } from '@/core/database';
import { parseMoneyCents } from '@/core/money';
import { sumBy } from '@/core/numbers';
import { gatewayPaymentOf } from '@/gateways/rules/billFields';
import { GATEWAYS } from '@/gateways/rules/gateways';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID } from '@/payments/rules/paymentMethods';

// A row has room for one payment. A second one is kept as a line of the bill's remark, in one language for all
// terminals, which must know it again.

const HEADING = 'Second payment on ';
const SURPLUS = 'More paid than ordered: ';
const GIVEN_BACK = ' (given back)';
const SERVED = ' (served)';

type Format = (amount: number) => string;

/** Their methods, and what stayed in the till of them: "Cash + Card 10.00". "" for no payment. */
function describePayments(payments: readonly PaymentV2[], change: number, format: Format): string {
  if (payments.length === 0) return '';
  const methods = payments.map(({ payMethodName }) => payMethodName).filter(Boolean);
  const amount = sumBy(payments, ({ payAmt }) => payAmt) - change;
  return `${[...new Set(methods)].join(' + ')} ${format(amount)}`.trim();
}

/** Points and cashback stand behind the entered payments, and cashback goes by the name of credit. */
function sourceOf({ quarnSubFuncId }: TransactionV2, { payMethodName }: PaymentV2, index: number) {
  const methodId = quarnSubFuncId[index];
  if (methodId !== undefined) return methodId === MEMBER_CREDIT_PAYMENT_METHOD_ID ? 'balance' : 'guest';
  return payMethodName === 'Points' ? 'balance' : 'cashback';
}

/** A bill's payment, by the way in which each part of it goes back. What it lacks is "". */
export function partsOfPayment(bill: TransactionV2, format: Format) {
  const from = (source: ReturnType<typeof sourceOf>) =>
    bill.payments.filter((payment, index) => sourceOf(bill, payment, index) === source);
  const [cashback] = from('cashback');
  // Unless a payment names the gateway, the bill's references may be those of the other terminal's charge.
  const charge = gatewayPaymentOf(bill);
  return {
    /** Goes back by itself. */
    fromBalance: describePayments(from('balance'), 0, format),
    /** Staff give it back. */
    fromGuest: describePayments(from('guest'), bill.changeAmt, format),
    cashback: cashback ? format(cashback.payAmt) : '',
    charge: charge?.isNamed
      ? { gateway: GATEWAYS[charge.gateway].type, reference: charge.references.transId || charge.references.orderId }
      : undefined,
  };
}

/** Ends in "(given back)" only when nothing is left for staff to do. */
export function paymentNoteOf(bill: TransactionV2, format: Format): string {
  const heading = `${HEADING}${bill.posId || 'another terminal'}: `;
  if (bill.status !== 'Paid') return heading + describePayments(bill.payments, bill.changeAmt, format) + GIVEN_BACK;
  const { fromBalance, fromGuest, cashback, charge } = partsOfPayment(bill, format);
  const parts = [
    fromBalance && fromBalance + GIVEN_BACK,
    fromGuest,
    charge && `${charge.gateway} reference ${charge.reference}`,
    cashback && `Cashback ${cashback}`,
  ];
  return heading + parts.filter(Boolean).join('; ');
}

/** Those of the texts that the remark lacks, of several equal ones as many as it lacks. */
export function notNotedIn(remark: string, texts: readonly string[]): string[] {
  let noted = remark;
  return texts.filter((text) => {
    const before = noted;
    noted = noted.replace(text, '');
    return noted === before;
  });
}

/** A note without what staff have said of it since. */
function asWritten(note: string): string {
  const outcome = [GIVEN_BACK, SERVED].find((end) => note.endsWith(end)) ?? '';
  return note.slice(0, note.length - outcome.length);
}

const surplusNotesIn = (remark: string) => remark.split('\n').filter((line) => line.startsWith(SURPLUS));

const isOpenSurplus = (line: string) => line.startsWith(SURPLUS) && asWritten(line) === line;

/** The dishes that staff may have to give money back for, as each note names them. */
export const surplusIn = (remark: string) =>
  remark
    .split('\n')
    .filter(isOpenSurplus)
    .map((note) => note.slice(SURPLUS.length));

/** Those that staff of this till are still to settle. */
export const surplusOwedBy = (posId: string, { status, posId: paidAt, transactionRemark }: TransactionV2) =>
  status === 'Paid' && paidAt === posId ? surplusIn(transactionRemark) : [];

export const withSurplusSettled = (remark: string, wasServed: boolean) =>
  remark
    .split('\n')
    .map((line) => (isOpenSurplus(line) ? line + (wasServed ? SERVED : GIVEN_BACK) : line))
    .join('\n');

/** The dishes whose money staff have given back, as each note names them. */
export const surplusReturnedIn = (remark: string) =>
  surplusNotesIn(remark)
    .filter((note) => note.endsWith(GIVEN_BACK))
    .map((note) => note.slice(SURPLUS.length, -GIVEN_BACK.length));

/** What such items come to. A dish can have brackets in its name; its amount is in the last ones. */
export const costOfItems = (items: string) =>
  sumBy([...items.matchAll(/\(([^()]*)\)(?=$|, [\d.]+ × )/g)], ([, amount]) => parseMoneyCents(amount ?? ''));

/** What staff have given back for some of a bill's dishes. */
export const amountReturnedIn = (remark: string) => sumBy(surplusReturnedIn(remark), costOfItems);

export function paymentNotesIn(remark: string): string[] {
  return remark.split('\n').filter((line) => line.startsWith(HEADING) || line.startsWith(SURPLUS));
}

/** The second payments that staff were asked to give back, and have not confirmed. */
export function owedPaymentNotesIn(remark: string): string[] {
  return paymentNotesIn(remark).filter((note) => note.startsWith(HEADING) && !note.endsWith(GIVEN_BACK));
}

const headingOf = (posId: string) => `${HEADING}${posId}: `;

const notesOwedBy = (posId: string, remark: string) =>
  owedPaymentNotesIn(remark).filter((note) => note.startsWith(headingOf(posId)));

/** What that till has to give back. */
export const paymentsOwedBy = (posId: string, remark: string) =>
  notesOwedBy(posId, remark).map((note) => note.slice(headingOf(posId).length));

export function withPaymentsReturned(posId: string, remark: string): string {
  return notesOwedBy(posId, remark).reduce((text, note) => text.replace(note, () => note + GIVEN_BACK), remark);
}

/** Adds the notes that the remark lacks, and what staff have said elsewhere of those that it has. Some can be alike. */
export function withPaymentNotes(remark: string, notes: readonly string[]): string {
  const lines = remark ? remark.split('\n') : [];
  const found = new Set<number>();
  for (const note of notes) {
    const at = lines.findIndex((line, index) => !found.has(index) && asWritten(line) === asWritten(note));
    found.add(at < 0 ? lines.length : at);
    if (at < 0) lines.push(note);
    else if (lines[at] === asWritten(note)) lines[at] = note;
  }
  return lines.join('\n');
}

/** For dishes that were paid here, and paid or voided elsewhere. The terminal that took the money tells staff. */
export const withSurplusNoted = (remark: string, items: readonly string[]) =>
  [remark, SURPLUS + items.toSorted().join(', ')].filter(Boolean).join('\n');
