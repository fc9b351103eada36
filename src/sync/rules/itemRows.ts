/*
 * Makes item records out of back-end rows and packs them into batches by the size of their
 * pictures. `normaliseItemRow` converts values where other mappings would throw, so one bad column
 * does not cost the item; an oversized picture and timed prices without a price are reported
 * beside it. Whether an item is on sale is a separate question, which `isSellableItemRow` answers
 * from the raw row.
 */
import type { NewRecord } from '@/core/database';
import { isRecord } from '@/core/json';
import { toFiniteNumber } from '@/core/money';
import { entriesOf, isNumber, isText, type Row, textOf } from './columns';

export type IncomingItem = NewRecord<'ItemV2'>;

/** All that `normaliseItemRow` reads, but for the picture. */
export const ITEM_COLUMNS_BESIDE_PICTURE = [
  ...['id', 'plu_no', 'title_name', 'description', 'price', 'has_stock_count', 'category_id_int', 'image_url'],
  ...['box_color', 'isOpenItem', 'isOpenQuantity', 'isDiscountable', 'kpList', 'excludedTaxId', 'is_sold_out'],
  ...['isActive_scheduledPrice', 'scheduled_price_settings', 'prep_time_minutes', 'isItemDepositable'],
  ...['assigned_outlet_id', 'production_cost', 'barcodes', 'isVisible', 'isActive_POS'],
];

/**
 * Compared with the length of the base64 text, which spends four characters on three bytes, so it
 * allows about 12 MB of actual picture.
 */
const MAX_IMAGE_CHARACTERS = 16_000_000;

/**
 * Converts first and rounds after: "12.5" becomes 13.
 */
const wholeNumberOf = (value: unknown) => Math.round(toFiniteNumber(value));
/**
 * A null entry stays null instead of turning into the text "null"; a caller that wants texts only
 * has to filter.
 */
const textsOrNulls = (list: unknown) => entriesOf(list).map((entry) => (entry === null ? null : String(entry)));

function hasPrice(rule: unknown): rule is Row {
  const price = isRecord(rule) ? rule.price : undefined;
  // `Number(' ')` is 0, so without the trim a blank price would pass as a price of zero. "90"
  // passes, and "abc" gives NaN and fails.
  return isNumber(price) || (isText(price) && price.trim() !== '' && isNumber(Number(price)));
}

/**
 * Needs a rule that `hasPrice` let through, or the price could be NaN. Unlike the item's own
 * price, this one is not rounded.
 */
function toScheduledPrice(rule: Row) {
  return {
    start: textOf(rule.start),
    end: textOf(rule.end),
    days: textsOrNulls(rule.days).filter(isText),
    label: textOf(rule.label),
    price: Number(rule.price),
  };
}

export function isSellableItemRow(row: Row): boolean {
  // Both must be exactly true, so a null in either means not sellable.
  return row.isVisible === true && row.isActive_POS === true;
}

/**
 * Whatever can be made of the row, and what had to be left out. Only a row without an id gives no item. One that was
 * read without its picture leaves that as it is.
 */
export function normaliseItemRow(row: Row) {
  const id = textOf(row.id);
  // Null, a missing id and "" all end here. An id of 0 has become "0" and counts as an id.
  if (!id) return { item: null, problems: ['no id'] };

  const problems: string[] = [];
  const image = textOf(row.image_base64);
  const isImageTooLarge = image.length > MAX_IMAGE_CHARACTERS;
  if (isImageTooLarge) problems.push('image over 16 MB left out');
  const rules = entriesOf(row.scheduled_price_settings);
  const pricedRules = rules.filter(hasPrice);
  // Entries that are no records at all, such as null, are counted here as well.
  const unpriced = rules.length - pricedRules.length;
  if (unpriced > 0) problems.push(`${unpriced} timed price rule(s) without a price left out`);

  // The picture has three outcomes: undefined if its column was not read, "" if it was null or too
  // large, and otherwise the text. Merging the first two would wipe stored pictures whenever a row
  // is read without them.
  const item = {
    id,
    pluNo: textOf(row.plu_no),
    titleName: textOf(row.title_name),
    desc: textOf(row.description),
    price: wholeNumberOf(row.price),
    hasStockCount: Boolean(row.has_stock_count),
    stockQty: 0,
    categoryNo: wholeNumberOf(row.category_id_int),
    imageUrl: textOf(row.image_url),
    boxColor: textOf(row.box_color),
    isOpenItem: Boolean(row.isOpenItem),
    isOpenQuantity: Boolean(row.isOpenQuantity),
    isDiscountable: Boolean(row.isDiscountable ?? true),
    kpList: entriesOf(row.kpList).map(wholeNumberOf),
    imageBase64: row.image_base64 === undefined ? undefined : isImageTooLarge ? '' : image,
    excludedTaxId: textsOrNulls(row.excludedTaxId),
    isActiveScheduledPrice: Boolean(row.isActive_scheduledPrice),
    isSoldOut: Boolean(row.is_sold_out),
    prepTimeMinutes: Math.max(0, wholeNumberOf(row.prep_time_minutes)),
    scheduledPriceSettings: pricedRules.map(toScheduledPrice),
    isItemDepositable: Boolean(row.isItemDepositable),
    assignedOutletId: textsOrNulls(row.assigned_outlet_id),
    productionCost: wholeNumberOf(row.production_cost),
    barcodes: entriesOf(row.barcodes).map(textOf).filter(Boolean).sort(),
  };
  return { item, problems };
}

/** Cuts the list where its pictures pass `limit` characters. A larger picture makes a batch by itself. */
export function batchesByPictureSize(items: readonly IncomingItem[], limit: number): IncomingItem[][] {
  const batches: IncomingItem[][] = [];
  // Starting above any finite limit makes the first item open the first batch, and an empty list
  // gives no batches. An infinite `limit` would never open one.
  let size = Infinity;
  for (const item of items) {
    const ownSize = item.imageBase64?.length ?? 0;
    size += ownSize;
    // Only passing the limit cuts; a batch that reaches it exactly stays whole. The new batch
    // starts with this item's own size, so an oversized one makes the next item with a picture
    // open another.
    if (size > limit) {
      batches.push([]);
      size = ownSize;
    }
    batches.at(-1)?.push(item);
  }
  return batches;
}
