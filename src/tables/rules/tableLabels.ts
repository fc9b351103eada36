import type { TableWording } from '@/core/store';
import type { Language, Translate } from '@/resources/texts';
import { languageOf } from '@/resources/texts/languages';
import { NUMBER_WORDING_PRESETS, TABLE_WORDING_PRESETS } from './wordingPresets';

interface TableLabelRequest {
  wording: TableWording;
  language: string;
  /** True for a fixed table, false for an auto-numbered order. */
  fixed: boolean;
  /** The table's name or the order's number. */
  number: string;
  /** The words to use where the wording sets none. */
  defaults: { table: string; openNo: string };
}

interface ResolvedTableLabel {
  /** The word before the number; null when the text has no separate word. */
  label: string | null;
  text: string;
}

/** Invoices call Traditional Chinese "zh-TW". */
function wordingLanguage(code: string): Language {
  return code === 'zh-TW' ? 'tw' : languageOf(code).code;
}

/** Null when the wording sets no table word. */
export function tableWordFor({ table }: TableWording, language: string): string | null {
  if (typeof table === 'string') return TABLE_WORDING_PRESETS.get(table)?.[wordingLanguage(language)] ?? null;
  return table?.custom.one ?? null;
}

export function resolveTableWording({
  wording,
  language,
  fixed,
  number,
  defaults,
}: TableLabelRequest): ResolvedTableLabel {
  const labelled = (label: string) => ({ label, text: `${label} ${number}` });
  const bare = (text: string) => ({ label: null, text });
  const style = wording.number;

  if (fixed || style === 'sameAsTable') return labelled(tableWordFor(wording, language) ?? defaults.table);
  if (!style) return labelled(defaults.openNo);
  if (style === 'hash') return bare(`#${number}`);
  if (style === 'numberOnly') return bare(number);
  if (typeof style === 'string') {
    return labelled(NUMBER_WORDING_PRESETS.get(style)?.[wordingLanguage(language)] ?? defaults.openNo);
  }
  return style.custom.includes('{n}') ? bare(style.custom.replaceAll('{n}', () => number)) : labelled(style.custom);
}

export function tableWordingText(request: TableLabelRequest): string {
  return resolveTableWording(request).text;
}

/** For a row of details, which needs a label even when the wording has none. */
export function tableWordingRow(request: TableLabelRequest): { label: string; value: string } {
  const { label, text } = resolveTableWording(request);
  return label === null ? { label: request.defaults.openNo, value: text } : { label, value: request.number };
}

interface PrintedTableLine {
  wording: TableWording;
  language: string;
  /** The translator of the printing language. */
  t: Translate;
  isAutoTable: boolean;
  tableName: string;
  /** The default table word: the first on receipts and bills, the second on kitchen dockets. */
  fixedKey: 'printingText.table' | 'printingText.tbl';
  style: 'colon' | 'spaced';
}

export function formatPrintedTableLine(line: PrintedTableLine): string {
  const { wording, language, t, isAutoTable, tableName, fixedKey, style } = line;
  const defaults = { table: t(fixedKey), openNo: t('printingText.tableNo') };
  const { label, text } = resolveTableWording({ wording, language, fixed: !isAutoTable, number: tableName, defaults });
  return label === null ? text : `${label.toUpperCase()}${style === 'colon' ? ': ' : ' '}${tableName}`;
}
