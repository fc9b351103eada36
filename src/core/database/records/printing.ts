import { text } from '../schema/properties';
import { recordType } from '../schema/recordType';

/**
 * Marks an order from the write that sends its lines until its dockets have been printed or given up. It is no property
 * of the lines, whose upload would start over when it is taken off.
 */
export const WaitingDocket = recordType({
  key: 'id',
  properties: {
    /** That of the order's first line. */
    id: text,
    transactionId: text,
  },
});
