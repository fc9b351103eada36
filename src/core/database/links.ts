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

/** The bill that lists this one among its paid parts. */
export const billsListing = (db: DatabaseReader, partId: string) =>
  db.query('TransactionV2').where('ANY paidSplitTransIds == $0', partId);

/** The account's one company. There is no row until it has been pulled. */
export const companyOf = (db: DatabaseReader) => db.query('Company').slice(0, 1);

export const posDetailsOf = (db: DatabaseReader, posId: string) => db.query('PosDetailsV2').where('POSID == $0', posId);

export const itemStockOf = (db: DatabaseReader, itemId: string, outletId: string) =>
  db.query('ItemStockV2').where('item_id == $0 AND outlet_id == $1', itemId, outletId);

/** An item's picture as Base64, in pieces that are each read when they are asked for. */
export function* picturePiecesOf(db: DatabaseReader, itemId: string): Generator<string, void> {
  const whole = db.read('ItemV2', itemId, 'imageBase64');
  if (whole) return yield whole;
  const fingerprint = db.get('ItemV2', itemId)?.imageFingerprint ?? '';
  const pieces = db.query('ItemPicturePiece').where('imageFingerprint == $0', fingerprint).sort('position').keys();
  for (const id of pieces) yield db.read('ItemPicturePiece', id, 'base64') ?? '';
}

/** The account whose records the database holds. */
export const dataOwnerOf = (db: DatabaseReader) => db.query('DataOwner').first()?.userId;
