import { printedStatusWord } from '@/resources/texts';
import { modifierNames } from '@/sales/rules/modifiers';
import { sumQuantities } from '@/sales/rules/quantities';
import type { DocketStatus, KitchenLine } from '../kitchenRouting';
import { ellipsize, printable } from '../printable';
import type { KitchenSection } from './kitchenPapers';
import { type PrintContext, twelveHourTime } from './parts';

/** Follows the last label of a print. */
export const END_OF_LABELS = '^XA^IDR:,ZPL^XZ';

interface Label {
  /** A label without one has no such field. */
  status?: string;
  heading: string;
  origin: string;
  count: string;
  item: string;
}

interface LabelStyle {
  indent: number;
  setUp: readonly string[];
  itemLines: number;
}

const ORDER_STYLE: LabelStyle = { indent: 20, setUp: ['^MD30', '^MMT', '^MNW', '^PN'], itemLines: 4 };
const SAMPLE_STYLE: LabelStyle = { indent: 2, setUp: ['^MD30', '^MMC', '^MMT', '^MNW', '^PN'], itemLines: 5 };

function field(x: number, y: number, size: number, text: string, lines = 1): string[] {
  return [`^FO${x},${y}`, `^A0N,${size},${size}`, `^FB250,${lines},0,L,0^FD${printable(text, 'label')}^FS`];
}

function labelText(context: PrintContext, label: Label, { indent, setUp, itemLines }: LabelStyle): string {
  const groups = [
    ['^XA', ...setUp],
    ...(label.status === undefined ? [] : [field(185, 0, 12, label.status)]),
    field(100, 20, 20, label.heading),
    field(100, 45, 15, twelveHourTime(context, context.now, 'YYYY/MM/DD hh:mma')),
    field(100, 60, 15, label.origin),
    field(310, 55, 20, label.count),
    field(100, 85, 20, '-'.repeat(14), 3),
    field(100, 100, 20, label.item, itemLines),
    ['^PQ1', '^XZ'],
  ];
  return groups.map((commands) => commands.map((command) => `\n${' '.repeat(indent)}${command}`).join('')).join('\n');
}

function itemText({ titleName, noteRemarks, modifiers }: KitchenLine): string {
  const names = modifierNames(modifiers).join(', ');
  return [
    ellipsize(`1x ${titleName}`),
    noteRemarks && ellipsize(`(${noteRemarks})`, 10),
    names && ellipsize(`(+ ${names})`, 30),
  ].join(' ');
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
  const total = sumQuantities(...order.sections.flatMap(({ lines }) => lines.map(({ qty }) => qty)));
  const status = order.status && `- ${printedStatusWord(order.status, context.language)} -`;
  const origin = `${context.posId}, ${order.operatorName}`;
  const units = order.sections.flatMap(({ categoryName, lines }) =>
    lines.flatMap((line) => {
      const unit = { heading: `${order.receiptNo}  ${categoryName}`, item: itemText(line) };
      return Array.from({ length: Math.floor(line.qty) }, () => unit);
    }),
  );
  return units
    .map((unit, index) => labelText(context, { ...unit, status, origin, count: `${index + 1}/${total}` }, ORDER_STYLE))
    .join('');
}

export function sampleLabelDocument(context: PrintContext): string {
  const item = '3x Sirloin Steak with Garlic Butter (Medium) (+ Salad, Soup)';
  const label = { heading: '#A1-0000001 - Dine In', origin: 'POS001, Test Cashier', count: '1/1', item };
  return labelText(context, label, SAMPLE_STYLE);
}
