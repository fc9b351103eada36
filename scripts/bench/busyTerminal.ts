import { openTestTill, setUpCafe } from '@tests/support/cafe';
import { sampleBill, sampleItem, sampleLine, sampleMember } from '@tests/support/sampleRecords';
import { type Database, type DatabaseOptions, openDatabase, type TypeName } from '@/core/database';
import { Connection } from '@/core/database/engine/connection';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { DAY_MS } from '@/core/durations';
import { createAppStore, SET_COMPANY_SCHEMA, SET_OUTLET, SET_POSID } from '@/core/store';
import { perTerminal } from '@/core/terminal';
import type { Seller } from '@/sales/operations/bills';
import type { StoredValues } from '../storedValues';

export const SIZE = { items: 50_000, categories: 100, members: 5_000, bills: 200_000, linesPerBill: 5, openBills: 20 };
export const OUTLET_ID = '5b0c1f0e-7a3d-4c58-9e21-6d4f8a2b7c90';
/** When the last bill was opened: this evening, so that the application's own clock finds a busy day. */
export const NOW = new Date().setHours(22, 0, 0, 0);
export const BILL_INTERVAL_MS = Math.floor((3 * 365 * DAY_MS) / SIZE.bills);

const TAX = {
  taxCode: 1,
  taxRate: 9,
  taxableAmt: 1000,
  amount: 90,
  titleName: 'GST',
  isInclusive: false,
  isAppliedToNett: false,
  isDiscInclusive: true,
};

/** Keys as scattered as UUIDs are, which is what makes indexes expensive. */
const RANDOM_ID = 'lower(hex(randomblob(18)))';
/** Keys as `newRecordId` makes them: some thirty bills in a row, and their lines, share the first four digits. */
const idBeginningWith = (digits: string) => `${digits} || lower(hex(randomblob(16)))`;

const storeOf = perTerminal(() => {
  const store = createAppStore();
  store.dispatch(SET_COMPANY_SCHEMA({ companySchema: 'busy', companyName: 'Busy' }));
  store.dispatch(SET_OUTLET({ selectedOutlet_id: OUTLET_ID, selectedOutlet_name: 'Main Street' }));
  store.dispatch(SET_POSID({ isSelected_POSID: 'POS1', isSelected_POSTitle: 'Counter' }));
  return store;
});

/** The stored state of that terminal with a manager at it. */
export const SIGNED_IN: StoredValues = {
  outletAuth: { userId: 'owner', outletName: 'busy', outletToken: 'owner', companySchema: 'busy', newLogin: false },
  userAuth: { userName: 'Aida', userToken: '0' },
  generalSetting: { selectedOutlet_id: OUTLET_ID, selectedOutlet_name: 'Main Street', isSelected_POSID: 'POS1' },
};

let secondsSold = 0;

/** What the sales engine needs to work on that database. Its clock goes on from the last bill. */
export function sellerOn(db: Database): Seller {
  return { db, store: storeOf({ db }), now: () => new Date(NOW + 1000 * secondsSold++) };
}

async function storeTemplates(options: DatabaseOptions): Promise<void> {
  const db = await openDatabase(options);
  db.write((tx) => {
    // Number 0 stands for "All".
    for (let number = 1; number <= SIZE.categories; number++) {
      tx.create('CategoryV2', {
        id: `category-${number}`,
        categoryNo: number,
        titleName: `Category ${number}`,
        categorySortingNo: number,
      });
    }
    tx.create('ItemV2', sampleItem({ kpList: [1], boxColor: '#2f6fed', desc: '椰浆饭' }));
    tx.create('Membership', sampleMember({ isSynced: true }));
    const payments = [{ payMethodName: 'Cash', payAmt: 5450 }];
    tx.create(
      'TransactionV2',
      sampleBill({ outletId: OUTLET_ID, grandTotal: 5450, taxDtls: [TAX], payments, synced: true }),
    );
    tx.create(
      'TransItemV2',
      sampleLine({ itemId: crypto.randomUUID(), taxDtls: [TAX], modifiers: ['Less ice'], synced: true }),
    );
  });
  db.close();
}

/** Replaces the one stored record by a copy for each row `n` of `source`, inside the engine: seconds instead of minutes. */
function multiply(connection: Connection, type: TypeName, source: string, varying: Record<string, string>): void {
  const names = connection
    .run(`SELECT name FROM pragma_table_info('${type}') WHERE NOT pk`)
    .map(([name]) => String(name));
  const values = names.map((name) => varying[name] ?? (name === 'id' ? RANDOM_ID : `template."${name}"`));
  connection.run(`CREATE TEMP TABLE template AS SELECT * FROM ${type}`);
  connection.run(`DELETE FROM ${type}`);
  connection.run(
    `INSERT INTO ${type} (${names.map((name) => `"${name}"`)}) SELECT ${values} FROM template CROSS JOIN ${source}`,
  );
  connection.run('DROP TABLE template');
}

const numbers = (count: number) =>
  `(WITH RECURSIVE up(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM up WHERE n < ${count}) SELECT n FROM up)`;

/** Fills an empty folder with the database of a terminal after three busy years. */
export async function buildBusyTerminal(options: DatabaseOptions): Promise<void> {
  await storeTemplates(options);
  const connection = await Connection.open(options.files, DATABASE_FILE_NAME);
  connection.run('PRAGMA journal_mode = off');
  connection.run('PRAGMA cache_size = -400000');
  multiply(connection, 'ItemV2', numbers(SIZE.items), {
    pluNo: "printf('%06d', n)",
    titleName: "'Dish number ' || n",
    categoryNo: `(n - 1) % ${SIZE.categories} + 1`,
    barcodes: "json_array(printf('888%010d', n))",
  });
  multiply(connection, 'Membership', numbers(SIZE.members), { name: "'Member ' || n", phone: "printf('+659%07d', n)" });
  const openedAt = `${NOW} - (${SIZE.bills} - n) * ${BILL_INTERVAL_MS}`;
  multiply(connection, 'TransactionV2', numbers(SIZE.bills), {
    id: idBeginningWith("printf('%04x', n / 30 * 40503 % 65536)"),
    receiptNo: "printf('#A1-%07d', n)",
    tableId: "'table-' || (n % 40)",
    status: `iif(n > ${SIZE.bills - SIZE.openBills}, 'Unpaid', 'Paid')`,
    startDatetime: openedAt,
    endDatetime: openedAt,
  });
  multiply(connection, 'TransItemV2', `TransactionV2 AS bill CROSS JOIN ${numbers(SIZE.linesPerBill)}`, {
    id: idBeginningWith('substr(bill.id, 1, 4)'),
    transactionId: 'bill.id',
    status: 'bill.status',
    startDatetime: 'bill.startDatetime',
    endDatetime: 'bill.endDatetime',
  });
  connection.run('PRAGMA journal_mode = wal');
  connection.close();

  const db = await openDatabase(options);
  setUpCafe(sellerOn(db));
  openTestTill(sellerOn(db));
  db.close();
}
