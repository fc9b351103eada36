/*
 * Pairs what a seller does at a terminal with bare statements, for measure to time and compare.
 * The engine's side shares the terminal's store: opening a table sets the open bill there, and the
 * cart, submit and pay steps act on that bill, so fillCart has to come before them. The bare side
 * makes its new rows by copying the newest one.
 */
import { pay, TAXED, table } from '@tests/support/cafe';
import { type Database, newRecordId, transItemsOf } from '@/core/database';
import type { Connection, SqlValue } from '@/core/database/engine/connection';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { NOW, OUTLET_ID, SIZE, sellerOn } from './busyTerminal';
import type { Task } from './tasks';

// These go through the sales engine itself. Their bare statements read and write as many rows of the same shape.

const LINES = 10;

/**
 * Counts back from the last bill and starts again after SIZE.openBills rounds. With 1,000 bills of
 * which 30 are open, round 0 gives table 0, round 1 gives 999 % 40 = 39, and round 30 is at 0
 * again. run and plain get the same table for the same round.
 */
const heldTable = (round: number) => table((SIZE.bills - (round % SIZE.openBills)) % 40);
const openFreeTable = (db: Database) => openTrans(sellerOn(db), { ...table(0), tableId: newRecordId() });
const openBillId = (db: Database) => sellerOn(db).store.getState().openTrans.transactionId;

function fillCart(db: Database): void {
  openFreeTable(db);
  for (let guest = 0; guest < LINES; guest++) {
    const choice = { itemId: 'rice', qty: 1, modifiers: ['Egg'], noteRemarks: `Guest ${guest}` };
    addToCart(sellerOn(db), { ...choice, salesCategoryId: TAXED });
  }
}

function inOneWrite(sql: Connection, work: () => number): number {
  // Outside a transaction SQLite commits each statement by itself, which would make the bare side
  // pay for several commits.
  sql.run('BEGIN');
  const rows = work();
  sql.run('COMMIT');
  return rows;
}

/** Stores the table's newest row again under new ids. `idPosition` counts from the first declared property. */
function insertCopies(sql: Connection, tableName: string, idPosition: number, copies: number): number {
  // The first column, _row, is dropped and written as NULL for SQLite to number. In an empty table
  // the row is empty and row.with throws a RangeError.
  const [, ...row]: SqlValue[] = sql.run(`SELECT * FROM ${tableName} ORDER BY _row DESC LIMIT 1`)[0] ?? [];
  for (let copy = 0; copy < copies; copy++) {
    sql.run(`INSERT INTO ${tableName} VALUES (NULL, ${row.map(() => '?')})`, row.with(idPosition, newRecordId()));
  }
  return copies;
}

const BILL_ON_TABLE =
  "SELECT id, * FROM TransactionV2 WHERE tableId = ? AND status = 'Unpaid' ORDER BY startDatetime LIMIT 1";

export const SELLING_TASKS: Task[] = [
  {
    name: 'a held table opened and priced',
    limitMs: 50,
    run(db, round) {
      openTrans(sellerOn(db), heldTable(round));
      return currentPriceSummary(sellerOn(db)).lineTaxDtls.length;
    },
    plain(sql, round) {
      const billId = sql.value(BILL_ON_TABLE, [heldTable(round).tableId]) ?? '';
      return sql.run('SELECT * FROM TransItemV2 WHERE transactionId = ?', [billId]).length;
    },
  },
  {
    name: 'a free table opened with a new bill',
    limitMs: 50,
    writes: true,
    run: (db) => Number(db.get('TransactionV2', openFreeTable(db).billId) !== undefined),
    plain: (sql) =>
      inOneWrite(sql, () => {
        sql.run(BILL_ON_TABLE, [newRecordId()]);
        sql.run('SELECT receiptNo FROM TransactionV2 WHERE outletId = ? ORDER BY startDatetime DESC LIMIT 1', [
          OUTLET_ID,
        ]);
        // A colon follows 9 in ASCII, so the bound takes in "#A1-" followed by digits, as in
        // "#A1-0042".
        sql.run("SELECT max(receiptNo) FROM TransactionV2 WHERE receiptNo < '#A1-:'");
        return insertCopies(sql, 'TransactionV2', 1, 1);
      }),
  },
  {
    name: 'ten lines submitted and on disk',
    limitMs: 20,
    writes: true,
    prepare: fillCart,
    run(db) {
      submitCart(sellerOn(db), openBillId(db));
      return transItemsOf(db, openBillId(db)).count();
    },
    plain: (sql) => inOneWrite(sql, () => insertCopies(sql, 'TransItemV2', 1, LINES)),
  },
  {
    name: 'a bill of ten lines paid and on disk',
    limitMs: 50,
    writes: true,
    prepare(db) {
      fillCart(db);
      submitCart(sellerOn(db), openBillId(db));
    },
    run: (db) => transItemsOf(db, pay(sellerOn(db)).id).count(),
    plain: (sql, round) =>
      inOneWrite(sql, () => {
        // measure plays this right after the engine's own rounds, each of which added a bill of
        // ten lines. Going back one bill a round, 0 to 201, the bare side meets those same bills,
        // and so the same number of rows.
        const billId = sql.value('SELECT id FROM TransactionV2 ORDER BY _row DESC LIMIT 1 OFFSET ?', [round]) ?? '';
        const lines = sql.run('SELECT * FROM TransItemV2 WHERE transactionId = ?', [billId]);
        const paid = "status = 'Paid', synced = 0, endDatetime = ?";
        sql.run(`UPDATE TransItemV2 SET ${paid} WHERE transactionId = ?`, [NOW + 1, billId]);
        sql.run(`UPDATE TransactionV2 SET ${paid} WHERE id = ?`, [NOW + 1, billId]);
        insertCopies(sql, 'TillEntryV2', 0, 1);
        return lines.length;
      }),
  },
];
