import { bool, date, listOf, oneOf, optional, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

export type DocketStatus = '' | 'Reprint' | 'Voided' | 'Voided Table';
export type TableSlipStatus = 'Change Table' | 'Merge Table';

/**
 * A paper that the kitchen may lack. It is written with what makes it due, and goes when the paper is known to be out or
 * staff say that the kitchen knows. It is no property of the lines, whose upload would start over when it is taken off.
 */
export const WaitingDocket = recordType({
  key: 'id',
  properties: {
    id: text,
    /** The bill that staff find it on. A merge takes it along. */
    transactionId: text,
    /** "unknown" when it may have come out all the same. */
    state: withDefault(oneOf<'printing' | 'failed' | 'unknown'>(), 'printing'),
    /** What it tells the kitchen; "" for new lines. */
    status: withDefault(oneOf<DocketStatus | TableSlipStatus>(), ''),
    lineIds: listOf(text),
    /** Of the printer that has missed it, once that is known. */
    address: withDefault(text, ''),
    /** The printer roles whose paper it was: only these get it again. None stands for all. */
    roles: listOf(text),
    fromTable: withDefault(text, ''),
    toTable: withDefault(text, ''),
    toAutoTable: optional(bool),
    /** When its bill was an order with a number, and has become a table's. */
    fromAutoTable: optional(bool),
    createdAt: withDefault(date, new Date(0)),
  },
});
export type WaitingDocket = RecordOf<typeof WaitingDocket>;
