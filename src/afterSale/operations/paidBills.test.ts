import { CAKE_STOCK, CARD, CASH, openTestTill, order, pay, setUpCafe } from '@tests/support/cafe';
import { addOperator } from '@tests/support/operators';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { sampleOutlet } from '@tests/support/sampleRecords';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import type { Write } from '@/core/database';
import { SET_OUTLET } from '@/core/store';
import { correctPayment, refundBill } from './paidBills';

/** 43.50, paid with 50.00 in cash. */
async function withPaidBill() {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const sessionId = openTestTill(terminal);
  terminal.db.write((tx) => tx.update('ItemV2', 'cake', { price: 4350 }));
  order(terminal, 1, { itemId: 'cake', qty: 1 });
  return { terminal, sessionId, billId: pay(terminal, CASH, 5000).id };
}

const entriesOf = ({ db }: TestTerminal) =>
  db
    .query('TillEntryV2')
    .all()
    .map(({ entryType, cashAmount, payments }) => ({ entryType, cashAmount, payments: JSON.parse(payments) }));
const cakeStock = ({ db }: TestTerminal) => db.get('ItemStockV2', 'cake-stock')?.stock_qty;

test('cash corrected to card is refunded to the card, once', async () => {
  const { terminal, billId } = await withPaidBill();
  expect(correctPayment(terminal, billId, CARD)).toBeUndefined();
  const byCard = { payments: [{ payMethodName: 'Card', payAmt: 4350 }], totalPayAmt: 4350, changeAmt: 0 };
  expect(terminal.db.get('TransactionV2', billId)).toMatchObject(byCard);
  expect(refundBill(terminal, billId, 'Wrong order')).toBeUndefined();
  expect(refundBill(terminal, billId, 'Other')).toBe('notPaid');
  expect(correctPayment(terminal, billId, CASH)).toBe('notPaid');

  const card = { method: 'Card', amount: 4350 };
  expect(entriesOf(terminal)).toMatchObject([
    { entryType: 'sale', cashAmount: 4350 },
    { entryType: 'payment_change', cashAmount: -4350, payments: [{ method: 'Cash', amount: -4350 }, card] },
    { entryType: 'refund', cashAmount: 0, payments: [card] },
  ]);
  expect(terminal.db.get('TransactionV2', billId)).toMatchObject({ status: 'Refunded', refundRemarks: 'Wrong order' });
  expect(cakeStock(terminal)).toBe(CAKE_STOCK);
});

type Ids = { billId: string; sessionId: string };
const withStatus =
  (status: 'Unpaid' | 'Voided') =>
  (tx: Write, { billId }: Ids) =>
    tx.update('TransactionV2', billId, { status });

test.each([
  ['notPaid', withStatus('Unpaid')],
  ['notPaid', withStatus('Voided')],
  ['tillLocked', (tx: Write, { sessionId }: Ids) => tx.update('TillSessionV2', sessionId, { status: 'closed' })],
  ['noRight', (tx: Write) => tx.update('OutletV2', 'outlet-1', { isEnableOperator: true })],
])('both are refused as %s when that has come about meanwhile', async (reason, change) => {
  const { terminal, ...ids } = await withPaidBill();
  addOperator(terminal.db, { pin: '1', operatorNo: 1, isManager: false, ableRefunds: false });
  terminal.db.write((tx) => change(tx, ids));
  const before = terminal.db.get('TransactionV2', ids.billId);
  expect([refundBill(terminal, ids.billId, 'Other'), correctPayment(terminal, ids.billId, CARD)]).toEqual([
    reason,
    reason,
  ]);
  expect(terminal.db.get('TransactionV2', ids.billId)).toBe(before);
});

test('an outlet that asks for no PINs changes no bill of another', async () => {
  const { terminal, billId } = await withPaidBill();
  terminal.db.write((tx) => tx.create('OutletV2', sampleOutlet({ id: 'kiosk', isEnableOperator: false })));
  terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: 'kiosk', selectedOutlet_name: 'Kiosk' }));
  expect(refundBill(terminal, billId, 'Other')).toBe('otherOutlet');
  expect(correctPayment(terminal, billId, CARD)).toBe('otherOutlet');
  expect(terminal.db.get('TransactionV2', billId)?.status).toBe('Paid');
});

test.each([[[]], [['']], [['Cash', 'Card']], [['Credit']], [['POINTS']]])(
  'payments %j are not corrected',
  async (names) => {
    const { terminal, billId } = await withPaidBill();
    const payments = names.map((payMethodName) => ({ payMethodName, payAmt: 100 }));
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { payments }));
    expect(correctPayment(terminal, billId, CARD)).toBe('notCorrectable');
  },
);

test('a refund that cannot be written gives nothing back', async () => {
  const { terminal, billId } = await withPaidBill();
  refuseNextWrite(terminal);
  expect(() => refundBill(terminal, billId, 'Other')).toThrow();
  expect(terminal.db.get('TransactionV2', billId)?.status).toBe('Paid');
  expect([entriesOf(terminal).length, cakeStock(terminal)]).toEqual([1, CAKE_STOCK - 1]);
});
