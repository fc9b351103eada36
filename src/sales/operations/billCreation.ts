import { isAutoTableLayout, newRecordId, type TransactionV2 } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import { NO_BILL_DISCOUNT } from '../rules/linePricing';
import { nextReceiptNumber, posNumberOf, receiptPrefix, sequenceOf } from '../rules/receiptNumbers';
import { SalesError } from '../rules/salesError';
import { announce } from './announcements';
import { type Seller, selectedPos, sellingCurrency } from './bills';

export type BillTable = Pick<TransactionV2, 'tableId' | 'tableName' | 'quarnTableId' | 'headCount'>;

interface NewBillOptions {
  /** For a bill whose id was promised beforehand. */
  id?: string;
  /** Testing mode decides when this is not given. */
  isTest?: boolean;
  /** The table decides when this is not given. */
  isAutoTable?: boolean;
  deferUpload?: boolean;
}

function ownPrefix(terminal: Seller, isTest: boolean): string {
  const { db, store } = terminal;
  const { outletAuth, generalSetting } = store.getState();
  const { selectedOutlet_id, isSelected_POSID } = generalSetting;
  if (outletAuth.companySchema === SHARED_SCHEMA) {
    // There the records' own numbers run through all companies. They still tell which came first.
    const outletIds = db.query('OutletV2').sort('outlet_intId').sort('id').keys();
    const terminals = db.query('PosDetailsV2').sort('id_int').sort('id').select(['POSID']).all();
    const codes = terminals.map(({ POSID }) => POSID);
    return receiptPrefix(outletIds.indexOf(selectedOutlet_id) + 1, posNumberOf(isSelected_POSID, codes), isTest);
  }
  const outlet = db.get('OutletV2', selectedOutlet_id);
  const pos = selectedPos(terminal);
  if (!outlet || !pos) throw new SalesError('terminalNotSetUp');
  return receiptPrefix(outlet.outlet_intId, pos.id_int, isTest);
}

/** The newest bill need not have the highest number: history may be missing, or the clock was set back. */
function nextReceiptNo(terminal: Seller, isTest: boolean): string {
  const outletId = terminal.store.getState().generalSetting.selectedOutlet_id;
  const prefix = ownPrefix(terminal, isTest);
  const bills = terminal.db.query('TransactionV2').select(['receiptNo']);
  const ofOutlet = bills.where('outletId == $0', outletId);
  const tests = ofOutlet.where('isTest == true');

  const newest = (isTest ? tests : ofOutlet.where('isTest != true')).sort('startDatetime', 'desc').first();
  // ":" follows "9". The outlet is asked for by NOT, which keeps the planner on the index of receipt numbers.
  const highestOwn = bills
    .where('receiptNo >= $0 AND receiptNo < $1 AND NOT outletId != $2', `${prefix}0`, `${prefix}:`, outletId)
    .sort('receiptNo', 'desc')
    .first();
  const count = isTest ? tests.count() : terminal.db.tally('TransactionV2', 'outletId', outletId) - tests.count();
  const marked = isTest ? 0 : (terminal.db.get('ReceiptMark', outletId)?.sequence ?? 0);
  return nextReceiptNumber(prefix, [newest?.receiptNo, highestOwn?.receiptNo], Math.max(count, marked));
}

/** Comes before the bills are deleted, so that their numbers are not given out again. */
export function markReceiptNumber(terminal: Seller): void {
  const outletId = terminal.store.getState().generalSetting.selectedOutlet_id;
  const sequence = sequenceOf(nextReceiptNo(terminal, false)) - 1;
  terminal.db.write((tx) => tx.upsert('ReceiptMark', { outletId, sequence }));
}

/** The values of a bill without lines or payment, under the next receipt number. */
export function blankBill(terminal: Seller, table: BillTable, isTest: boolean) {
  const state = terminal.store.getState();
  const now = terminal.now();
  return {
    id: newRecordId(),
    outletId: state.generalSetting.selectedOutlet_id,
    outletName: state.generalSetting.selectedOutlet_name,
    posId: state.generalSetting.isSelected_POSID,
    tableId: table.tableId,
    tableName: table.tableName,
    quarnTableId: table.quarnTableId,
    headCount: table.headCount,
    tableUserName: state.userAuth.userName,
    // Where orders are numbered, the floor plan still opens tables.
    isAutoTable: isAutoTableLayout(selectedPos(terminal)) && !terminal.db.get('TableV2', table.tableId),
    receiptNo: nextReceiptNo(terminal, isTest),
    startDatetime: now,
    endDatetime: now,
    status: 'Unpaid' as const,
    currency: sellingCurrency(state),
    subtotal: 0,
    grandTotal: 0,
    roundOff: 0,
    taxDtls: [],
    ...NO_BILL_DISCOUNT,
    billDiscAmount: 0,
    payments: [{ payMethodName: '', payAmt: 0 }],
    quarnSubFuncId: [],
    paymentUserName: '',
    totalPayAmt: 0,
    changeAmt: 0,
    transactionRemark: '',
    refundRemarks: '',
    paidSplitTransIds: [],
    synced: false,
    wasSoldHere: true,
  };
}

export function createTransaction(terminal: Seller, table: BillTable, options: NewBillOptions = {}): TransactionV2 {
  const { isTest = terminal.store.getState().generalSetting.isEnabled_testingMode } = options;
  return terminal.db.write((tx) => {
    const blank = blankBill(terminal, table, isTest);
    const { id = blank.id, isAutoTable = blank.isAutoTable } = options;
    const bill = tx.create('TransactionV2', { ...blank, id, isAutoTable, isTest });
    announce(terminal, { type: 'billOpened', origin: 'pos', bill, isDraft: options.deferUpload ?? false });
    return bill;
  });
}

/**
 * Makes a bill that takes dishes over from another: a part that is paid apart, or one for dishes that a closing has
 * missed. Whatever it shares with that one, beside the table and its guests, stands here.
 */
export function createBillFrom(terminal: Seller, source: TransactionV2, id: string): TransactionV2 {
  const { outletId, outletName, isAutoTable, isTest } = source;
  return terminal.db.write((tx) => {
    createTransaction(terminal, source, { id, isTest: isTest === true, isAutoTable: isAutoTable === true });
    return tx.update('TransactionV2', id, { outletId, outletName });
  });
}
