import type { DatabaseReader } from './database';
import type { TransactionV2, TransItemV2 } from './records/bills';

/** A bill's lines, in order of creation. */
export function transItemsOf(db: DatabaseReader, transactionId: string) {
  return db.query('TransItemV2').where('transactionId == $0', transactionId);
}

/** The bill that a line belongs to. */
export function transactionOf(db: DatabaseReader, line: Pick<TransItemV2, 'transactionId'>): TransactionV2 | undefined {
  return db.get('TransactionV2', line.transactionId);
}
