import { type Database, hashPin, type NewRecord, pinSaltOf } from '@/core/database';
import { sampleOperator } from './sampleRecords';

/** Stores an operator as a pull does: `pin` is given as it is typed, and only its hash is kept. */
export function addOperator(db: Database, values: Partial<NewRecord<'OperatorV2'>> & { pin: string }) {
  const pin = hashPin(values.pin, pinSaltOf(db.query('OperatorV2').all()));
  return db.write((tx) => tx.create('OperatorV2', sampleOperator({ ...values, pin })));
}
