/*
 * Serves the page behind a guest's ordering link and places the order when its button is pressed.
 * The path yields a company's short id and the id of a table or a bill; the short id leads to that
 * company's records, in which the table or the unpaid bill must exist. A POST then goes through
 * placeQrOrder, while other methods only show the button.
 */
import type { Call } from '../http';
import { escapeMarkup } from '../http';
import { placeQrOrder, type QrPlace } from './qrOrders';
import { Records } from './records';
import type { Services } from './routes';

const BY_TABLE = /^\/ordering\/([^/]+)\/[^/]+\/([^/]+)\/menu$/;
const BY_BILL = /^\/ordering_dynamic\/([^/]+)\/([^/]+)\/menu$/;

/**
 * The form names no address, so the browser posts to the one it is on, and the order reaches the
 * same table or bill.
 */
function page(status: number, text: string, button?: string) {
  const form = button
    ? `<form method="post"><button style="font: inherit; padding: 1em">${escapeMarkup(button)}</button></form>`
    : '';
  const head = '<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">';
  const body = `<body style="font: 20px system-ui; text-align: center; margin: 3em 1em"><p>${escapeMarkup(text)}</p>${form}`;
  return { status, html: `${head}<title>Online ordering</title>${body}` };
}

/**
 * Goes from the short id to the company and from there to its user_companies row. The account is
 * needed beside the schema, because in the shared schema it is what narrows Records to this
 * company's rows.
 */
function recordsOfCompany({ store }: Services, shortId: string): Records | undefined {
  const common = new Records(store);
  const company = common.first('companies', { short_id: shortId });
  const owner = company && common.first('user_companies', { company_id: company.id });
  if (!owner?.company_schema || !owner.user_id) return undefined;
  return new Records(store, { schema: owner.company_schema, userId: owner.user_id });
}

/** What a guest's phone shows behind an ordering link: one button that orders. Nothing for any other path. */
export function orderingPage({ method, path }: Call, services: Services) {
  const byTable = BY_TABLE.exec(path);
  const [, shortId, id] = (byTable ?? BY_BILL.exec(path))?.map(decodeURIComponent) ?? [];
  if (!shortId || !id) return undefined;

  const records = recordsOfCompany(services, shortId);
  // An item priced zero or null is passed over; a company without a priced one gets the 404 page.
  const item = records?.rows('items').find(({ price }) => price);
  if (!records || !item) return page(404, 'No restaurant has its menu here.');
  const isKnown = byTable
    ? records.first('tables', { id })
    : records.first('transactions', { transaction_id: id, status: 'Unpaid' });
  // Checked before the method, so a POST to a bill that is no longer unpaid is turned away too.
  if (!isKnown) return page(404, 'This table or order is not open for ordering.');

  const button = `Order one ${item.title_name}`;
  if (method !== 'POST') return page(200, 'This stands in for the online ordering site.', button);
  const place: QrPlace = byTable ? { tableId: id } : { transactionId: id };
  const { receiptNo } = placeQrOrder(records, services.announce, { ...place, lines: [{ itemId: item.id }] });
  return page(200, `Ordered on ${receiptNo}.`, button);
}
