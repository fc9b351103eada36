/*
 * Holds the reading work that gets timed, each task once through the object layer's queries and
 * once as SQL meant to meet the same rows. In several tasks the round number picks what is asked
 * for, and both sides derive it in the same way. Each side returns a row count; measure adds these
 * up over the rounds and rejects a task whose sums differ.
 */
import type { Database } from '@/core/database';
import type { Connection } from '@/core/database/engine/connection';
import { DAY_MS } from '@/core/durations';
import { BILL_INTERVAL_MS, NOW, OUTLET_ID, SIZE } from './busyTerminal';

/** One thing a terminal does, through the object layer and as bare statements. Both give the number of rows they met. */
export interface Task {
  name: string;
  limitMs: number;
  /**
   * Set where a round stores something: play then runs 202 rounds instead of 22, and measure adds
   * a figure for the slowest.
   */
  writes?: boolean;
  /** What happens before each round, outside its time. */
  prepare?(db: Database): void;
  run(db: Database, round: number): number;
  plain(sql: Connection, round: number): number;
}

/**
 * Inside an SQL template the array turns into a comma-separated list of columns.
 */
const TILE = ['titleName', 'price', 'boxColor', 'isSoldOut'] as const;
const OFFERED = 'assignedOutletId.@count == 0 OR ANY assignedOutletId == $0';
/**
 * The outer brackets keep the OR from swallowing the conditions joined on with AND. Its one
 * placeholder comes first in each statement, so OUTLET_ID has to be the first parameter.
 */
const OFFERED_SQL = '(json_array_length(assignedOutletId) = 0 OR ? IN (SELECT value FROM json_each(assignedOutletId)))';
const TODAY = NOW - DAY_MS;

/**
 * Item numbers run from 1 to SIZE.items. With 20,000 items, round 0 gives 8880000000001 and round
 * 3 gives 23757 % 20000 + 1 = 3758, so 8880000003758. As 7919 is prime, no number comes back
 * before SIZE.items rounds, unless that size is a multiple of it.
 */
const barcode = (round: number) => `888${String(1 + ((round * 7919) % SIZE.items)).padStart(10, '0')}`;
/**
 * Page 3 starts 150 bill intervals before NOW. Paging by time needs no offset; round SIZE.bills /
 * 50 is back at NOW.
 */
const timeOfPage = (round: number) => NOW - ((round * 50) % SIZE.bills) * BILL_INTERVAL_MS;

const menu = (db: Database, categoryNo: number) =>
  db.query('ItemV2').where(OFFERED, OUTLET_ID).where('categoryNo == $0', categoryNo).select(TILE).all().length;
const plainMenu = (sql: Connection, categoryNo: number) =>
  sql.run(`SELECT id, ${TILE} FROM ItemV2 WHERE ${OFFERED_SQL} AND categoryNo = ?`, [OUTLET_ID, categoryNo]).length;

const bills = (db: Database) => db.query('TransactionV2').where('outletId == $0', OUTLET_ID);

/** Its cold figure includes opening the file. */
export const FIRST_SCREEN: Task = {
  name: 'first screen',
  limitMs: 3000,
  run: (db) =>
    db.query('CategoryV2').sort('categorySortingNo').all().length +
    bills(db).where('status == $0', 'Unpaid').all().length +
    db.query('ItemV2').where(OFFERED, OUTLET_ID).count() +
    menu(db, 1),
  plain: (sql) =>
    sql.run('SELECT * FROM CategoryV2 ORDER BY categorySortingNo').length +
    sql.run("SELECT * FROM TransactionV2 WHERE outletId = ? AND status = 'Unpaid'", [OUTLET_ID]).length +
    Number(sql.value(`SELECT count(*) FROM ItemV2 WHERE ${OFFERED_SQL}`, [OUTLET_ID])) +
    plainMenu(sql, 1),
};

export const SALES_PAGE: Task = {
  name: 'a page of the sales list',
  limitMs: 50,
  run: (db, round) =>
    bills(db)
      .where("status IN {'Paid', 'Refunded'} AND endDatetime <= $0", new Date(timeOfPage(round)))
      .sort('endDatetime', 'desc')
      .slice(0, 50)
      .all().length,
  plain: (sql, round) =>
    sql.run(
      `SELECT * FROM TransactionV2 WHERE outletId = ? AND status IN ('Paid', 'Refunded') AND endDatetime <= ?
       ORDER BY endDatetime DESC LIMIT 50`,
      [OUTLET_ID, timeOfPage(round)],
    ).length,
};

export const READING_TASKS: Task[] = [
  FIRST_SCREEN,
  {
    name: 'a category of 500 items tapped',
    limitMs: 50,
    run: (db, round) => menu(db, (round % SIZE.categories) + 1),
    plain: (sql, round) => plainMenu(sql, (round % SIZE.categories) + 1),
  },
  {
    name: 'a barcode scanned',
    limitMs: 50,
    run: (db, round) => db.query('ItemV2').where('pluNo == $0 OR ANY barcodes == $0', barcode(round)).all().length,
    // The list of barcodes is a table of its own whose owner column holds the item's _row. ?1
    // stands twice for the one bound value.
    plain: (sql, round) =>
      sql.run(
        'SELECT * FROM ItemV2 WHERE pluNo = ?1 OR _row IN (SELECT owner FROM "ItemV2.barcodes" WHERE value = ?1)',
        [barcode(round)],
      ).length,
  },
  {
    name: 'all items searched by name',
    limitMs: 50,
    run: (db, round) =>
      db
        .query('ItemV2')
        .where(OFFERED, OUTLET_ID)
        .where('titleName CONTAINS[c] $0', `NUMBER ${400 + round}`)
        .select(TILE)
        .all().length,
    plain: (sql, round) =>
      sql.run(
        `SELECT id, ${TILE} FROM ItemV2 WHERE _row IN (SELECT _row FROM ItemV2 WHERE ${OFFERED_SQL} AND titleName LIKE ?)`,
        [OUTLET_ID, `%NUMBER ${400 + round}%`],
      ).length,
  },
  {
    name: 'all members searched by phone',
    limitMs: 50,
    run: (db, round) =>
      db
        .query('Membership')
        .where('phone CONTAINS $0', `${400 + round}`)
        .all().length,
    // instr gives 0 where the digits are missing, which counts as false.
    plain: (sql, round) => sql.run('SELECT * FROM Membership WHERE instr(phone, ?)', [`${400 + round}`]).length,
  },
  SALES_PAGE,
  {
    name: "today's report",
    limitMs: 100,
    run: (db) =>
      bills(db).where("status == 'Paid' AND endDatetime >= $0", new Date(TODAY)).all().length +
      db
        .query('TransItemV2')
        .where("status == 'Paid' AND endDatetime >= $0 AND transaction.outletId == $1", new Date(TODAY), OUTLET_ID)
        .all().length,
    // SQLite keeps the written order of a CROSS JOIN: it goes through the lines first and looks up
    // the bill of each.
    plain: (sql) =>
      sql.run("SELECT * FROM TransactionV2 WHERE outletId = ? AND status = 'Paid' AND endDatetime >= ?", [
        OUTLET_ID,
        TODAY,
      ]).length +
      sql.run(
        `SELECT line.* FROM TransItemV2 AS line CROSS JOIN TransactionV2 AS bill ON bill.id = line.transactionId
         WHERE line.status = 'Paid' AND line.endDatetime >= ? AND bill.outletId = ?`,
        [TODAY, OUTLET_ID],
      ).length,
  },
];
