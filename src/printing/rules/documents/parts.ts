import type { Membership, MembershipTransaction, PosDetailsV2, TransactionV2 } from '@/core/database';
import { getCurrencySymbol, toUnitString } from '@/core/money';
import type { TableWording } from '@/core/store';
import { type DatePattern, dateText, type TextKey, type Translate } from '@/resources/texts';
import { formatPrintedTableLine } from '@/tables/rules/tableLabels';
import { formatColumns } from '../columnLayout';
import { BOLD, CENTRE, CHINESE_MODE } from '../escPos';
import type { DrawRows } from '../labelField';
import { name, type PaperFormat } from '../paperFormat';
import { printable } from '../printable';

// A part gives printable lines without commands or line ends, so that every kind of printer can use it.

export interface Speech {
  language: string;
  t: Translate;
}

/** What every document is made under. It speaks the language of receipts or of the kitchen. */
export interface PrintContext extends Speech {
  /** Member lines follow it. */
  screen: Speech;
  wording: TableWording;
  posId: string;
  userName: string;
  now: Date;
  drawRows: DrawRows;
}

export type PrintType = 'Close' | 'Split' | 'Reprint' | 'Presettlement';

export type PrintedTable = Pick<TransactionV2, 'tableName' | 'isAutoTable'>;

export type ShopTexts = Pick<
  PosDetailsV2,
  Extract<keyof PosDetailsV2, `CustDisp${number}` | `Rcpt_${string}` | 'rcpt_image_base64'>
>;

/** How an 80 mm document begins, after its logo. */
export const OPENING = `\n${CHINESE_MODE}${CENTRE}${BOLD}`;
export const BLANK_LINE = ' ';

type Width = Pick<PaperFormat, 'width'>;

export const rule = ({ width }: Width, stroke = '-') => stroke.repeat(width);

/** Left to itself, the printer would break a long text in the middle of a word. */
export const wrapped = ({ width }: Width, text: string) =>
  formatColumns({ columns: [name(width)] }, text)
    .split('\n')
    .map((row) => row.trimEnd());

/** Side by side if both fit whole, else one below the other. */
export function pairRows(paper: PaperFormat, left: string, right: string): string[] {
  const line = paper.pair(left, right);
  const texts = [left, right].map(printable);
  return texts.every((text) => line.includes(text)) ? [line] : texts.flatMap((text) => wrapped(paper, text));
}

/** What is left of a line at double width. */
export const halfOf = ({ width }: Width): Width => ({ width: width / 2 });

/** A Chinese sentence breaks at its colon. */
export const sentenceRows = (paper: Width, sentences: readonly string[]) =>
  sentences.flatMap((sentence) => sentence.split(/(?<=：)/)).flatMap((clause) => wrapped(paper, clause));

/** Of a title that needs several lines, a stroke would be left over. */
export function sectionHeading(paper: Width, title: string): string[] {
  const framed = wrapped(paper, `---- ${title} ----`);
  return framed.length === 1 ? framed : wrapped(paper, title);
}

export const closingLine = (text: string, strokes = 9) =>
  `<${'-'.repeat(strokes)} ${printable(text)} ${'-'.repeat(strokes)}>`;

export const printTypeText = ({ t }: Speech, printType: PrintType) => t(`printingText.printType${printType}`);

export const printTime = ({ now, language }: Pick<PrintContext, 'now' | 'language'>) =>
  dateText(now, 'DD/MM/YYYY, HH:mm:ss', language);

export const shortTime = ({ language }: PrintContext, time: Date, pattern: DatePattern = 'DD/MM/YY hh:mmA') =>
  dateText(time, pattern, language);

export function tableLine(
  { wording, language, t }: PrintContext,
  { tableName, isAutoTable }: PrintedTable,
  style: 'colon' | 'spaced',
  fixedKey: 'printingText.table' | 'printingText.tbl' = 'printingText.table',
): string {
  const table = { tableName, isAutoTable: isAutoTable === true };
  return formatPrintedTableLine({ wording, language, t, ...table, fixedKey, style });
}

/** The shop's own texts may have line ends. */
export const shopRows = (paper: Width, ...texts: string[]) =>
  texts
    .filter(Boolean)
    .flatMap((text) => text.split(/\r?\n/))
    .flatMap((line) => wrapped(paper, line));

export const shopNames = (paper: Width, shop: ShopTexts) => shopRows(paper, shop.CustDisp1, shop.CustDisp2);

const HEADERS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;
const FOOTERS = [...HEADERS, 11, 12] as const;

export const shopHeaders = (paper: Width, shop: ShopTexts) =>
  shopRows(paper, ...HEADERS.map((number) => shop[`Rcpt_Header${number}`]));

export const shopFooters = (paper: Width, shop: ShopTexts) =>
  shopRows(paper, ...FOOTERS.map((number) => shop[`Rcpt_Footer${number}`]));

/** The two names as one text with its line ends. A missing one leaves a blank, but no line. */
export const shopNameBlock = (paper: Width, shop: ShopTexts) =>
  [shop.CustDisp1, shop.CustDisp2].map((text) => (text ? `${shopRows(paper, text).join('\n')}\n` : ' ')).join('');

export type PrintedMember = Pick<Membership, 'name' | 'email' | 'memberPoints' | 'memberCredit'>;
export type MemberMovement = Pick<
  MembershipTransaction,
  'pointsSpent' | 'pointsEarned' | 'creditSpent' | 'creditEarned'
>;

type MemberText = TextKey extends infer Key
  ? Key extends `membershipPrintingSettings.${infer Name}`
    ? Name
    : never
  : never;

export const memberLine = ({ screen }: PrintContext, name: MemberText, value: string | number) =>
  printable(`${screen.t(`membershipPrintingSettings.${name}`)}: ${value}`);

export const creditText = (amount: number) => getCurrencySymbol() + toUnitString(amount);

/** The points and credit that moved; one empty line when none did. */
export function memberMovementLines(context: PrintContext, movement: MemberMovement): string[] {
  const line = (name: MemberText, value: number | null, format: (value: number) => string) =>
    value !== null && value > 0 ? [memberLine(context, name, format(value))] : [];
  const lines = [
    ...line('pointsUsed', movement.pointsSpent, String),
    ...line('pointsEarned', movement.pointsEarned, String),
    ...line('creditUsed', movement.creditSpent, creditText),
    ...line('creditEarned', movement.creditEarned, creditText),
  ];
  return lines.length > 0 ? lines : [''];
}
