/** What a bill or line can still become. A status that is not listed is final. */
const LATER_STATUSES = new Map([
  ['Unpaid', ['Paid', 'Voided', 'Refunded', 'Transferred', 'Split']],
  ['Paid', ['Voided', 'Refunded']],
]);
const CLOSED_STATUSES = ['Voided', 'Refunded', 'Transferred', 'Split'];

/** Whether the back end's row has gone where the local record cannot follow from, so that the local one is stale. */
export function isOverruled(localStatus: string, remoteStatus: unknown): boolean {
  if (typeof remoteStatus !== 'string' || remoteStatus === localStatus) return false;
  return CLOSED_STATUSES.includes(remoteStatus) || LATER_STATUSES.get(remoteStatus)?.includes(localStatus) === false;
}
