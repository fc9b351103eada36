import type { DatabaseReader } from '@/core/database';

/** Of any outlet. The start time is indexed only under the outlet, so it steps from one outlet to the next. */
export function earliestBillStart(db: DatabaseReader): Date | undefined {
  const bills = db.query('TransactionV2').sort('outletId').sort('startDatetime').select(['outletId', 'startDatetime']);
  let earliest: Date | undefined;
  for (let bill = bills.first(); bill; bill = bills.where('outletId > $0', bill.outletId ?? '').first()) {
    if (bill.startDatetime && (!earliest || bill.startDatetime < earliest)) earliest = bill.startDatetime;
  }
  return earliest;
}
