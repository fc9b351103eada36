import type { CafeTerminal } from '@tests/support/twoTerminals';
import type { TransactionV2 } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID } from '@/payments/rules/paymentMethods';
import type { Restaurant, Scene } from './restaurant';

interface BookedBill {
  id: string;
  receiptNo: string;
  status: string;
  table: string;
  posId: string;
  total: number;
  /** What guests gave, in hand or through a gateway. */
  money: number;
  method: string;
  remark: string;
  partIds: readonly string[];
}

interface BookedLine {
  id: string;
  billId: string;
  status: string;
  itemId: string;
  qty: number;
}

/** A scene's bills and lines, as one till or the back end has them. */
export interface Books {
  bills: BookedBill[];
  lines: BookedLine[];
}

export const isOfScene = ({ tables }: Scene, table: string | null | undefined) =>
  Object.values(tables).includes(Number(table));

/** Points and cashback stand behind the entered payments and have no method; credit has one of its own. */
export function guestMoneyOf(bill: Pick<TransactionV2, 'payments' | 'quarnSubFuncId' | 'changeAmt'>): number {
  const methodIds = bill.quarnSubFuncId;
  const fromGuest = bill.payments.filter(
    (_, at) => methodIds[at] !== undefined && methodIds[at] !== MEMBER_CREDIT_PAYMENT_METHOD_ID,
  );
  return fromGuest.length > 0 ? sumBy(fromGuest, ({ payAmt }) => payAmt) - bill.changeAmt : 0;
}

export function booksOfTill({ db }: CafeTerminal, scene: Scene): Books {
  const stored = db.query('TransactionV2').all();
  const bills = stored.filter(({ tableName }) => isOfScene(scene, tableName));
  const ids = bills.map(({ id }) => id);
  return {
    bills: bills.map((bill) => ({
      id: bill.id,
      receiptNo: bill.receiptNo ?? '',
      status: bill.status,
      table: bill.tableName,
      posId: bill.posId ?? '',
      total: bill.grandTotal,
      money: guestMoneyOf(bill),
      method: bill.payments[0]?.payMethodName ?? '',
      remark: bill.transactionRemark,
      partIds: bill.paidSplitTransIds,
    })),
    lines: db
      .query('TransItemV2')
      .where('transactionId IN $0', ids)
      .all()
      .map(({ id, transactionId, status, itemId, qty }) => ({ id, billId: transactionId, status, itemId, qty })),
  };
}

export function booksOfBackend({ remoteBills, remoteLines }: Restaurant, scene: Scene): Books {
  const rows = remoteBills().filter((row) => isOfScene(scene, row.table_number));
  const ids = rows.map(({ transaction_id }) => transaction_id);
  return {
    bills: rows.map((row) => {
      const payments: TransactionV2['payments'] = (row.payment_details ?? []).map((entry) => JSON.parse(entry));
      const money = { payments, quarnSubFuncId: row.quarnSubFuncId ?? [], changeAmt: row.changeAmt ?? 0 };
      return {
        id: row.transaction_id,
        receiptNo: row.invoice_number ?? '',
        status: row.status ?? '',
        table: row.table_number ?? '',
        posId: row.pos_id ?? '',
        total: row.grand_total_amount ?? 0,
        money: guestMoneyOf(money),
        method: payments[0]?.payMethodName ?? '',
        remark: row.transaction_remarks ?? '',
        partIds: row.paidSplitTransIds ?? [],
      };
    }),
    lines: remoteLines()
      .filter(({ transaction_id }) => ids.includes(transaction_id ?? ''))
      .map((row) => ({
        id: row.id,
        billId: row.transaction_id ?? '',
        status: row.status ?? '',
        itemId: row.item_id ?? '',
        qty: row.quantity ?? 0,
      })),
  };
}

function unitsOn({ lines }: Books, billIds: readonly string[], status: string, itemId: string): number {
  const found = lines.filter((line) => billIds.includes(line.billId) && line.status === status);
  return sumBy(
    found.filter((line) => line.itemId === itemId),
    ({ qty }) => qty,
  );
}

/** The dish's units that open bills still ask for. */
export function openUnits(books: Books, itemId: string): number {
  const open = books.bills.filter(({ status }) => status === 'Unpaid');
  return sumBy(open, ({ id, partIds }) =>
    Math.max(0, unitsOn(books, [id], 'Unpaid', itemId) - unitsOn(books, partIds, 'Paid', itemId)),
  );
}

/** Reports count a line as sold whatever its bill says. */
export function paidUnits(books: Books, itemId: string): number {
  const billIds = books.bills.map(({ id }) => id);
  return unitsOn(books, billIds, 'Paid', itemId);
}
