/*
 * Prepares two fonts for invoices in the assets folder: the full one, and a small cut with only
 * the characters that invoices are expected to need. prepareInvoiceFonts compares a stamp with the
 * one kept beside them and does the work only if it differs or a font is missing. readInvoiceFonts
 * calls it first, then returns both as base64.
 */
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { ASSETS_FOLDER, PROJECT_FOLDER } from '@app/dataFolder';
import { readTextIfPresent, renameFile } from '@app/durableFiles';
import { type FontAssets, INVOICE_FONT_FILE, INVOICE_SUBSET_FONT_FILE } from '@/invoice/rules/fonts';
import { INVOICE_TRANSLATIONS } from '@/invoice/rules/invoiceTexts';
import { NUMBER_WORDING_PRESETS, TABLE_WORDING_PRESETS } from '@/tables/rules/wordingPresets';

const PACKAGE = path.join(PROJECT_FOLDER, 'node_modules', '@expo-google-fonts', 'noto-sans-sc');
const SOURCE = path.join(PACKAGE, '400Regular', 'NotoSansSC_400Regular.ttf');
const STAMP_FILE = 'made-from.txt';

/** Latin with its accents, Vietnamese, punctuation and currency signs. */
const RANGES = [
  [0x20, 0x24f],
  [0x1ea0, 0x1ef9],
  [0x2010, 0x2027],
  [0x20a0, 0x20bf],
] as const;
const IN_CHINESE_DATES = '年月日上下中午凌清晨早晚';

function subsetCharacters(): string {
  const ranges = RANGES.map(([from, to]) =>
    String.fromCodePoint(...Array.from({ length: to - from + 1 }, (_, n) => from + n)),
  );
  // Serialising gathers the characters of all nested texts at once. Keys and JSON's own signs come
  // along, and the set below drops duplicates.
  const words = JSON.stringify([INVOICE_TRANSLATIONS, ...TABLE_WORDING_PRESETS, ...NUMBER_WORDING_PRESETS]);
  return [...new Set(ranges.join('') + words + IN_CHINESE_DATES)].join('');
}

const inAssets = (name: string) => path.join(ASSETS_FOLDER, name);

/** Another start may be reading the file. */
function put(name: string, content: string | Uint8Array): void {
  // The random name keeps two processes from writing the same draft. It lies in the same folder,
  // so the finished file is moved into place whole.
  const draft = inAssets(`${name}.${randomUUID()}`);
  fs.writeFileSync(draft, content);
  renameFile(draft, inAssets(name));
}

/** Puts the invoice's font, its licence and a small cut of it into the assets folder, unless they are there. */
export async function prepareInvoiceFonts(): Promise<void> {
  const characters = subsetCharacters();
  // A wording that brings in a new character changes the stamp, and so does a source font of
  // another size.
  const stamp = `${fs.statSync(SOURCE).size}\n${characters}`;
  const areThere = [INVOICE_FONT_FILE, INVOICE_SUBSET_FONT_FILE].every((name) => fs.existsSync(inAssets(name)));
  if (areThere && readTextIfPresent(inAssets(STAMP_FILE)) === stamp) return;

  // Loaded only when a cut has to be made, so that other starts do not wait for it.
  const { default: subsetFont } = await import('subset-font');
  const font = fs.readFileSync(SOURCE);
  fs.mkdirSync(ASSETS_FOLDER, { recursive: true });
  put(INVOICE_SUBSET_FONT_FILE, await subsetFont(font, characters, { targetFormat: 'sfnt', noLayoutClosure: true }));
  put(INVOICE_FONT_FILE, font);
  put('LICENSE.txt', fs.readFileSync(path.join(PACKAGE, 'LICENSE_FONT')));
  // Written last: if an earlier step fails, the old stamp or none remains, and the next call makes
  // the files again.
  put(STAMP_FILE, stamp);
}

/** For drawing invoices outside the page. */
export async function readInvoiceFonts(): Promise<{ subset: FontAssets; full: FontAssets }> {
  await prepareInvoiceFonts();
  const read = (name: string) => ({ fontBase64: fs.readFileSync(inAssets(name), 'base64') });
  return { subset: read(INVOICE_SUBSET_FONT_FILE), full: read(INVOICE_FONT_FILE) };
}
