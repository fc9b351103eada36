/*
 * Checks the path from a stored design or a bare shop to placed elements, along with the two
 * helpers it leans on: reading picture sizes and filling tokens. Pictures are made in memory, by
 * encoders or byte by byte. Places are compared as short strings, since the ids are random.
 */
import { encode } from 'fast-png';
import { encode as encodeJpeg } from 'jpeg-js';
import { expect, test } from 'vitest';
import { invoiceTextsFor } from '../invoiceTexts';
import type { InvoiceElement } from './elements';
import { sniffImageSize } from './imageSize';
import { INVOICE_TEMPLATES } from './layouts';
import { loadInvoiceTemplate } from './loadTemplate';
import { fillTemplateText } from './tokens';

const context = { language: 'en', company: { title: 'Kopi Kedai', location: '12 Jalan Ampa' } };
/**
 * Loading nothing yields the shop as the loader builds it from the company.
 */
const { shop } = loadInvoiceTemplate(null, context);

const uri = (type: string, bytes: Uint8Array) => `data:image/${type};base64,${Buffer.from(bytes).toString('base64')}`;
const blank = (width: number, height: number) => ({ width, height, data: new Uint8Array(width * height * 4) });
const png = (width: number, height: number) => uri('png', encode(blank(width, height)));
/**
 * The text before `from20` is 20 bytes long, so the list begins at offset 20. `Buffer.concat`
 * fills up to 30 bytes with zeros.
 */
const webp = (chunk: string, from20: number[]) =>
  uri('webp', Buffer.concat([Buffer.from(`RIFF....WEBP${chunk}....`), Buffer.from(from20)], 30));
const places = (elements: InvoiceElement[]) => elements.map(({ type, x, y }) => `${type} ${x} ${y}`).join(', ');

test.each([
  [
    'classic',
    'text 40 40, text 40 68, text 345 40, text 345 78, line 40 149, items 40 167, payments 40 323, totals 315 323, text 40 455',
  ],
  [
    'modern',
    'box 0 0, text 40 34, text 295 38, text 40 128, text 40 149, text 335 128, items 40 214, payments 40 370, totals 315 370, line 40 492, text 40 504',
  ],
  [
    'minimal',
    'text 40 40, text 40 63, line 40 120, text 40 134, text 275 134, line 40 205, items 40 207, line 315 357, payments 40 363, totals 315 363, text 40 497',
  ],
] as const)('the %s layout', (name, expected) => {
  expect(places(INVOICE_TEMPLATES[name](invoiceTextsFor('en'), shop, ''))).toBe(expected);
});

// The first two elements are the logo and the shop's name, so the name's place shows how much room
// the logo took. An unreadable logo counts as a square.
test.each([
  ['wide', png(600, 200), { width: 156, height: 52 }, { x: 40, y: 104 }],
  ['tall', png(200, 400), { width: 32, height: 64 }, { x: 86, y: 40 }],
  ['unreadable', 'data:image/png;base64,AAAA', { width: 64, height: 64 }, { x: 118, y: 40 }],
])('a %s logo makes room for itself', (_, logo, size, name) => {
  expect(loadInvoiceTemplate(null, { ...context, logo }).elements.slice(0, 2)).toMatchObject([size, name]);
});

// The second picture is longer than the part that gets decoded; its padding becomes "A" because
// "=" may not stand in the middle. In the VP8 bytes the bits above the 14 of each side are set, to
// show that they are masked off.
test.each([
  [uri('jpeg', encodeJpeg(blank(300, 20)).data)],
  [png(300, 20) + 'A'.repeat(300_000)].map((long) => long.replaceAll('=', 'A')),
  [uri('gif', Buffer.from('GIF89a\x2c\x01\x14\x00..', 'latin1'))],
  [webp('VP8 ', [0, 0, 0, 0, 0, 0, 44, 0xc1, 20, 0x40])],
  [webp('VP8L', [47, 43, 0xc1, 4, 0])],
  [webp('VP8X', [0, 0, 0, 0, 43, 1, 0, 19, 0, 0])],
])('the size of picture %# is read from its header', (picture) => {
  expect(sniffImageSize(picture!)).toEqual({ width: 300, height: 20 });
});

test('what is no template gives the classic layout, and a template keeps its language', () => {
  for (const stored of ['{broken', '[]', '"text"', { elements: 3 }]) {
    // Nine is the classic layout without a logo.
    expect(loadInvoiceTemplate(stored, context).elements).toHaveLength(9);
  }
  const languageOf = (language: string) =>
    loadInvoiceTemplate({ language, elements: [] }, { ...context, language: 'cn' }).language;
  // "ms-MY" falls back to its first part. Neither "zh-CN" nor "zh" is listed, which gives "en",
  // and an empty language takes the app's.
  expect(['ms-MY', 'zh-CN', 'zh-TW', ''].map(languageOf)).toEqual(['ms', 'en', 'zh-TW', 'cn']);
});

test('a line goes when all its tokens are empty', () => {
  // The blank line has no tokens and stays. Unknown tokens stay as written, even one named like an
  // object's built-in property, and "$&" must not act as a replacement pattern.
  const text = '{shopName}\nTel: {shopPhone}\n\n{table}\nDate: {date} {time}\n{unknown} {constructor}';
  expect(fillTemplateText(text, shop, { date: ' $& May ' })).toBe(
    'Kopi Kedai\n\nDate: $& May \n{unknown} {constructor}',
  );
});
