import type { TransactionV2 } from '@/core/database';
import { sumBy } from '@/core/numbers';

// A row has room for one payment. A second one is kept as a line of the bill's remark, in one language for all
// terminals, which must know it again.

const HEADING = 'Second payment on ';

/** Its methods, and what stayed in the till of it: "Cash + Card 10.00". */
export function describePayment(bill: TransactionV2, format: (amount: number) => string): string {
  const methods = bill.payments.map(({ payMethodName }) => payMethodName).filter(Boolean);
  const amount = sumBy(bill.payments, ({ payAmt }) => payAmt) - bill.changeAmt;
  return `${[...new Set(methods)].join(' + ')} ${format(amount)}`.trim();
}

export function paymentNoteOf(bill: TransactionV2, format: (amount: number) => string): string {
  const note = `${HEADING}${bill.posId || 'another terminal'}: ${describePayment(bill, format)}`;
  return bill.status === 'Paid' ? note : `${note} (given back)`;
}

export function paymentNotesIn(remark: string): string[] {
  return remark.split('\n').filter((line) => line.startsWith(HEADING));
}

/** Appends those of the notes that the remark lacks. */
export function withPaymentNotes(remark: string, notes: readonly string[]): string {
  return [remark, ...notes.filter((note) => !remark.includes(note))].filter(Boolean).join('\n');
}
