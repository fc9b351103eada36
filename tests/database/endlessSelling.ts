import { sampleBill, sampleItem, sampleLine } from '@tests/support/sampleRecords';
import { type Database, type DatabaseOptions, openDatabase, transItemsOf } from '@/core/database';

/** Its length is the number of the last write that returned. */
export const TALLY_FILE = 'tally';

const linesOf = (number: number) => 1 + (number % 7);
/** Large enough for kills to meet the log being moved into the file. */
const pictureOf = (number: number) => `${number} `.repeat(30_000);

/** Write number n opens bill n with its lines, pays the bill before it and replaces a picture. */
function sell(db: Database, number: number): void {
  db.write((tx) => {
    const transactionId = tx.create('TransactionV2', sampleBill({ id: `${number}` })).id;
    for (let line = 0; line < linesOf(number); line++) tx.create('TransItemV2', sampleLine({ transactionId }));
    if (number > 1) tx.update('TransactionV2', `${number - 1}`, { status: 'Paid' });
    tx.upsert('ItemV2', sampleItem({ id: 'item', imageBase64: pictureOf(number) }));
  });
}

export async function sellForever(options: DatabaseOptions): Promise<never> {
  const db = await openDatabase(options);
  const tally = options.files.open(TALLY_FILE, true)!;
  for (let number = db.query('TransactionV2').count() + 1; ; number++) {
    sell(db, number);
    options.files.write(tally, [], number);
    if (number % 20 === 0) await new Promise((resolve) => setTimeout(resolve));
  }
}

/** What is wrong with a database whose writer was killed after `returned` writes. */
export function damageIn(db: Database, returned: number): string[] {
  const stored = db.query('TransactionV2').count();
  const numbers = Array.from({ length: stored }, (_, index) => index + 1);
  const checks = {
    'a write that returned is lost': stored >= returned,
    'a bill has other lines than it was given': numbers.every(
      (number) => transItemsOf(db, `${number}`).count() === linesOf(number),
    ),
    'there are lines without a bill':
      db.query('TransItemV2').count() === numbers.reduce((sum, number) => sum + linesOf(number), 0),
    'not just the last bill is open':
      db.query('TransactionV2').where("status == 'Unpaid'").keys().join() === `${stored || ''}`,
    'the picture is not that of the last write':
      stored === 0 || db.read('ItemV2', 'item', 'imageBase64') === pictureOf(stored),
  };
  return Object.entries(checks).flatMap(([damage, holds]) => (holds ? [] : damage));
}
