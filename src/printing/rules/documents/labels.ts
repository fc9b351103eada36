import { printedStatusWord } from '@/resources/texts';
import { modifierNames } from '@/sales/rules/modifiers';
import { sumQuantities } from '@/sales/rules/quantities';
import type { DocketStatus, KitchenLine } from '../kitchenRouting';
import { type LabelField, labelField, NAME_ENCODING } from '../labelField';
import type { KitchenSection } from './kitchenPapers';
import { type PrintContext, shortTime } from './parts';

/** Follows the last label of a print. */
export const END_OF_LABELS = '^XA^IDR:,ZPL^XZ';

const FIELDS = {
  status: { x: 185, y: 0, width: 250, height: 18, sizes: [12] },
  heading: { x: 100, y: 20, width: 250, height: 20, sizes: [20, 18, 15] },
  time: { x: 100, y: 45, width: 205, height: 15, sizes: [15] },
  origin: { x: 100, y: 60, width: 205, height: 15, sizes: [15] },
  count: { x: 310, y: 55, width: 250, height: 20, sizes: [20] },
  rule: { x: 100, y: 85, width: 250, height: 20, sizes: [20] },
  item: { x: 100, y: 100, width: 250, height: 80, sizes: [20, 16] },
} satisfies Record<string, LabelField>;

const RULE = '-'.repeat(14);

/** Commands that share a line's indent. */
type Group = readonly string[];

interface LabelStyle {
  indent: number;
  setUp: Group;
}

const ORDER_STYLE: LabelStyle = { indent: 20, setUp: ['^MD30', '^MMT', '^MNW', '^PN'] };
const SAMPLE_STYLE: LabelStyle = { indent: 2, setUp: ['^MD30', '^MMC', '^MMT', '^MNW', '^PN'] };

function labelText({ indent, setUp }: LabelStyle, ...fields: Group[]): string {
  return [['^XA', NAME_ENCODING, ...setUp], ...fields, ['^PQ1', '^XZ']]
    .map((commands) => commands.map((command) => `\n${' '.repeat(indent)}${command}`).join(''))
    .join('\n');
}

const fieldsOf =
  ({ drawRows }: PrintContext) =>
  (name: keyof typeof FIELDS, ...texts: string[]): Group =>
    labelField(FIELDS[name], texts, drawRows);

const labelTime = (context: PrintContext) => shortTime(context, context.now, 'YYYY/MM/DD hh:mma');

function itemTexts({ titleName, noteRemarks, modifiers }: KitchenLine): string[] {
  const names = modifierNames(modifiers).join(', ');
  return [`1x ${titleName}`, noteRemarks && `(${noteRemarks})`, names && `(+ ${names})`].filter(Boolean);
}

interface LabelOrder {
  status: DocketStatus;
  receiptNo: string;
  operatorName: string;
  /** Those of one kitchen-printer number: its units are counted together. */
  sections: readonly KitchenSection[];
}

/** One ZPL label for each whole unit; "" when there is none. */
export function labelsDocument(context: PrintContext, order: LabelOrder): string {
  const field = fieldsOf(context);
  const total = sumQuantities(...order.sections.flatMap(({ lines }) => lines.map(({ qty }) => qty)));
  const status = field('status', order.status && `- ${printedStatusWord(order.status, context.language)} -`);
  const stamps = [field('time', labelTime(context)), field('origin', `${context.posId}, ${order.operatorName}`)];
  const rule = field('rule', RULE);
  const units = order.sections.flatMap(({ categoryName, lines }) => {
    const heading = field('heading', `${order.receiptNo} `, categoryName);
    return lines.flatMap((line) => {
      const item = field('item', ...itemTexts(line));
      return Array.from({ length: Math.floor(line.qty) }, () => ({ heading, item }));
    });
  });
  return units
    .map(({ heading, item }, index) => {
      const count = field('count', `${index + 1}/${total}`);
      return labelText(ORDER_STYLE, status, heading, ...stamps, count, rule, item);
    })
    .join('');
}

/** It tries what an order may bring: accents, and a script that only a picture can show. */
export function sampleLabelDocument(context: PrintContext): string {
  const field = fieldsOf(context);
  return labelText(
    SAMPLE_STYLE,
    field('status', '- 测试打印 -'),
    field('heading', '#A1-0000001 - Dine In'),
    field('time', labelTime(context)),
    field('origin', 'POS001, Test Cashier'),
    field('count', '1/1'),
    field('rule', RULE),
    field('item', '3x Sirloin Steak with Garlic Butter', '(Medium)', '(+ Salad, Purée)'),
  );
}
