/*
 * Fills braced tokens such as {shopName} in a template text with the shop's details and the values
 * of one invoice. The two name lists give the types and, joined, are what a braced word is checked
 * against. The text is handled line by line, so that one line can go without touching the others.
 */
import type { InvoiceShop } from './elements';

const DATA_TOKENS = [
  'invoiceNo',
  'date',
  'time',
  'completedDate',
  'completedTime',
  'createdDate',
  'createdTime',
  'outlet',
  'table',
  'status',
  'member',
  'transactionId',
  'grandTotal',
] as const;
export type DataTokens = Record<(typeof DATA_TOKENS)[number], string>;

const SHOP_TOKENS = [
  'shopName',
  'shopAddress',
  'shopPhone',
  'shopEmail',
  'shopWebsite',
  'shopRegNo',
  'shopTaxNo',
] as const;
export type ShopToken = (typeof SHOP_TOKENS)[number];

const TEMPLATE_TOKENS = [...SHOP_TOKENS, ...DATA_TOKENS];
const TEMPLATE_TOKEN_PATTERN = /\{(\w+)\}/g;

export function shopTokens(shop: InvoiceShop): Record<ShopToken, string> {
  return {
    shopName: shop.name,
    shopAddress: shop.address,
    shopPhone: shop.phone,
    shopEmail: shop.email,
    shopWebsite: shop.website,
    shopRegNo: shop.registrationNo,
    shopTaxNo: shop.taxNo,
  };
}

/** A line whose tokens are all empty goes, with its fixed words. A braced word that is no token stays. */
export function fillTemplateText(text: string, shop: InvoiceShop, tokens: Partial<DataTokens>): string {
  const values = { ...shopTokens(shop), ...tokens };
  const fillLine = (line: string) => {
    const inserted: string[] = [];
    const filled = line.replace(TEMPLATE_TOKEN_PATTERN, (braced, name) => {
      const token = TEMPLATE_TOKENS.find((known) => known === name);
      if (!token) return braced;
      // A token that the caller left out counts as empty, and so does one of spaces only.
      const value = values[token]?.trim() ?? '';
      inserted.push(value);
      return value;
    });
    // For flatMap an empty array means no line at all. "Member: {member}" goes when there is no
    // member, but "{date} {time}" stays with only a date, and a blank line stays because nothing
    // was inserted.
    return inserted.length > 0 && !inserted.some(Boolean) ? [] : [filled];
  };
  return text.split('\n').flatMap(fillLine).join('\n');
}
