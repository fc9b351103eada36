const SHARED_DIGITS = 4;
const IDS_A_BEGINNING = 200;

let beginning = '';
let made = 0;

/**
 * A version 4 UUID for a new record. Ids made one after another share their first digits, so they lie side by side in
 * the indexes. Ten wholly random ones would each cost a page to fetch and a page to write. 106 random bits remain.
 */
export function newRecordId(): string {
  const id = crypto.randomUUID();
  if (made++ % IDS_A_BEGINNING === 0) beginning = id.slice(0, SHARED_DIGITS);
  return beginning + id.slice(SHARED_DIGITS);
}
