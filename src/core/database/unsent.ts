import type { DatabaseReader } from './database';
import { APP_OBJECT_TYPES, type TypeName } from './records';
import type { RecordType } from './schema/recordType';

const declarationOf = (type: TypeName): RecordType => APP_OBJECT_TYPES[type];

/** The types that have records of their own. */
export const STORED_TYPES = Object.keys(APP_OBJECT_TYPES).filter(
  (name): name is TypeName => 'key' in Reflect.get(APP_OBJECT_TYPES, name),
);

/** The types whose records wait for upload, or some of them. */
export const UNSENT_TYPES = STORED_TYPES.filter((type) => declarationOf(type).unsent);

/** The records of the type that the back end does not have yet. */
export function unsentOf<Name extends TypeName>(db: DatabaseReader, type: Name) {
  const { where } = declarationOf(type).unsent ?? {};
  const records = db.query(type);
  return where ? records.where(where) : records;
}

/** The sales of which the back end lacks something. A bill that is open without lines is none. */
export function unsentSaleIds(db: DatabaseReader): string[] {
  const closed = unsentOf(db, 'TransactionV2').where("status != 'Unpaid'").keys();
  return [...new Set([...closed, ...unsentOf(db, 'TransItemV2').values('transactionId')])];
}
