/*
 * Builds the till report as titled sections of label and value rows, and turns such sections into
 * print lines. buildTillReportSections limits the entries to the shift, picks the figures and puts
 * both with the view and formatters into one Report, which the row builders read without changing
 * it. Sections left without rows are dropped at the end, so a builder hides its section by
 * returning none. A live report can also be blind, which withholds whatever would reveal the
 * expected cash.
 */
import { sumBy } from '@/core/numbers';
import type { PrintReportRow } from '@/printing/rules/documents/reportSlip';
import { type ReportSection, type ReportSectionRow, toPrintRows } from '@/reports/rules/sections';
import { cashCountLines, sumCashCount } from './cashCounts';
import { totalOfLines } from './paymentLines';
import { describeMoney, describeVariance, type TillFormat } from './tillFormat';
import type { TillEntryRow } from './tillRows';
import type { TillSessionView } from './tillSessions';
import { CASH_MOVEMENT_TYPES, CASH_MOVEMENTS } from './tillSettings';
import {
  entriesUntil,
  fromLastShift,
  isOfCredit,
  summariseTillEntries,
  type TillMethodFigures,
  type TillSummary,
} from './tillSummary';

interface Report extends TillFormat {
  view: TillSessionView;
  entries: readonly TillEntryRow[];
  /** The few among them that are no sales. */
  listed: readonly TillEntryRow[];
  /**
   * The summary stored at close, or one worked out from the entries if the report is live or none
   * was stored.
   */
  figures: TillSummary;
  isLive: boolean;
  /** Nothing may give away what the drawer should hold. */
  isBlind: boolean;
}

type Rows = ReportSectionRow[];

/**
 * The rows are built before the condition is tested, so their arguments must cope with missing
 * values; hence the `?? ''` and `?? 0` in the calls. An amount of 0 counts as false and hides its
 * row.
 */
const when = (condition: unknown, ...rows: Rows): Rows => (condition ? rows : []);
const words = (label: string, value: string): ReportSectionRow => ({ label, value, isWords: true });

function detailRows({ t, dateTime, view }: Report): Rows {
  return [
    words(t('till.outlet'), view.outletName),
    words(t('till.till'), view.posTitle),
    words(t('till.session'), view.sessionCode),
    words(t('till.opened'), `${dateTime(view.openedAt)} · ${view.openedByName}`),
    words(
      t('till.closed'),
      view.closedAt ? `${dateTime(view.closedAt)} · ${view.closedByName ?? ''}` : t('till.stillOpen'),
    ),
  ];
}

/**
 * Used for closed sessions only. What goes to the bank is the count less what stays in the till:
 * 50000 counted with 10000 left gives 40000.
 */
function countedRows(report: Report): Rows {
  const { t, money, view, entries } = report;
  const [counted, left] = [view.countedCash ?? 0, view.cashLeft ?? 0];
  // Payments from the previous shift are shown under the variance because they can help to explain
  // it.
  const late = fromLastShift(entries, view.openedAt);
  return [
    { label: t('till.countedCash'), value: money(counted), emphasize: true },
    words(t('till.variance'), describeVariance(view.variance ?? 0, view.tolerance, report)),
    ...when(late.length, { ...words(t('till.fromLastShift'), describeMoney(late, report)), indent: true }),
    ...when(view.varianceNote, { ...words(t('till.reason'), view.varianceNote ?? ''), indent: true }),
    ...when(view.approvedByName, { ...words(t('till.approvedBy'), view.approvedByName ?? ''), indent: true }),
    { label: t('till.leftInTill'), value: money(left) },
    { label: t('till.toBank'), value: money(counted - left) },
  ];
}

function cashRows(report: Report): Rows {
  const { t, money, view, entries, figures, isLive, isBlind } = report;
  const effects = new Map<string, number>();
  for (const entry of entries) {
    // A refund of member credit is booked against top-ups, not refunds: 2000 topped up and 500
    // returned show as 1500. The summary separates them the same way.
    const type = isOfCredit(entry) ? 'member_top_up' : entry.entry_type;
    effects.set(type, (effects.get(type) ?? 0) + entry.cash_amount);
  }
  // Sums signed effects, so money that left the drawer comes out negative. A type without entries
  // gives 0.
  const effectOf = (...types: string[]) => sumBy(types, (type) => effects.get(type) ?? 0);
  const row = (label: string, amount: number) => ({ label, value: money(amount) });
  const total = (label: string, amount: number) => ({ ...row(label, amount), emphasize: true });
  const float = row(t('till.openingFloat'), view.openingFloat);
  const movements = CASH_MOVEMENT_TYPES.flatMap((type) => {
    const { direction } = CASH_MOVEMENTS[type];
    // A movement with no direction does not change the cash, so it gets no row here; movementRows
    // still lists it.
    if (direction === 0) return [];
    // The sign is already in the label, so the amount goes without it.
    return row(`${direction > 0 ? '+' : '−'} ${t(`till.movement.${type}`)}`, Math.abs(effectOf(type)));
  });
  if (isBlind) {
    // Leaves out sales, top-ups, corrections and refunds. A float of 10000 with 50 in, 700 out and
    // 5000 dropped gives 4350, which does not tell staff what the drawer should hold.
    return [float, ...movements, total(t('till.totalExclSales'), view.openingFloat + effectOf(...CASH_MOVEMENT_TYPES))];
  }

  // Corrections can go either way and keep their sign, hence the ± in their label.
  const [topUps, corrections] = [effectOf('member_top_up'), effectOf('payment_change')];
  return [
    float,
    row(`+ ${t('till.cashSales')}`, effectOf('sale')),
    ...when(topUps, row(`+ ${t('till.memberTopUps')}`, topUps)),
    ...when(corrections, row(`± ${t('till.paymentCorrections')}`, corrections)),
    ...movements,
    row(`− ${t('till.refundsAndVoids')}`, 0 - effectOf('refund', 'void')),
    ...(isLive
      ? [total(t('till.expectedNow'), figures.expectedCash)]
      : [total(t('till.expectedCash'), view.expectedCash ?? figures.expectedCash), ...countedRows(report)]),
  ];
}

function closingCountSection({ t, money, view, isLive }: Report): ReportSection {
  // A live session has no closing count yet, and cash entered as a total stores none. Both give an
  // empty object, so no rows, and the section is dropped.
  const count = (!isLive && view.closingCount) || {};
  // Object keys are strings and whole-number keys come in ascending order, so they are converted
  // and sorted to put the largest first.
  const denominations = Object.keys(count)
    .map(Number)
    .filter(Number.isFinite)
    .sort((a, b) => b - a);
  return {
    title: `${t('till.closingCount')} (${money(sumCashCount(count))})`,
    rows: cashCountLines(denominations, count).map(({ denomination, quantity, value }) => ({
      label: money(denomination),
      qty: quantity,
      value: money(value),
    })),
  };
}

function tillMethodRows(method: TillMethodFigures, report: Report): Rows {
  const { t, money, view, isLive } = report;
  // Expected is what was taken less what was given back, so 7300 taken and 7000 returned leave
  // 300. The two parts are listed only if something was given back.
  const { name, check, taken, givenBack, expected, declared, variance = 0 } = method;
  const details = [
    ...when(
      givenBack,
      { label: t('till.taken'), value: money(taken) },
      { label: t('till.givenBack'), value: money(0 - givenBack) },
    ),
    ...when(
      !isLive && declared !== undefined,
      { label: t('till.entered'), value: money(declared ?? 0) },
      words(t('till.variance'), describeVariance(variance, view.tolerance, report)),
    ),
    ...when(check === 'none', { label: t('till.notChecked') }),
  ];
  // Details are indented here in one place, which keeps them visibly under their method.
  return [{ label: name, value: money(expected) }, ...details.map((row) => ({ ...row, indent: true }))];
}

function salesRows({ t, money, figures, isBlind }: Report): Rows {
  const amounts = (['sales', 'discounts', 'tax', 'rounding'] as const).map((name) => ({
    label: t(`till.${name}`),
    value: money(figures[name]),
  }));
  const receipts = words(t('till.receipts'), `${figures.firstReceiptNo} – ${figures.lastReceiptNo}`);
  // In a blind report only the number of bills remains, since the amounts would hint at the
  // takings.
  return [
    { label: t('till.bills'), value: figures.bills },
    ...when(!isBlind, ...amounts, ...when(figures.firstReceiptNo, receipts)),
  ];
}

function reversalRows({ t, money, time, listed }: Report): Rows {
  // Refunds and voids are stored positive, so the total needs no change of sign. It covers all
  // payment methods and can therefore exceed the cash row for refunds.
  return listed.flatMap(({ entry_type: type, created_at, receipt_no, operator_name, payments }) => {
    if (type !== 'refund' && type !== 'void') return [];
    const label = [time(created_at), receipt_no, operator_name].filter(Boolean).join(' ');
    return { label, qty: t(`till.entry.${type}`), value: money(totalOfLines(payments)) };
  });
}

function movementRows({ t, money, time, listed }: Report): Rows {
  return listed.flatMap(({ entry_type, created_at, reason, operator_name, cash_amount }) => {
    const type = CASH_MOVEMENT_TYPES.find((movement) => movement === entry_type);
    if (!type) return [];
    // Opening the drawer without a sale moves no money, so its value stays empty instead of
    // showing a zero amount.
    return {
      label: [`${time(created_at)} ${t(`till.movement.${type}`)}`, reason, operator_name].filter(Boolean).join(' · '),
      value: type === 'no_sale' ? '' : money(Math.abs(cash_amount)),
    };
  });
}

/** The live summary, the blind summary and the closure report, for the screen and for paper. */
export function buildTillReportSections(
  view: TillSessionView,
  allEntries: readonly TillEntryRow[],
  format: TillFormat,
  { live, blind }: { live: boolean; blind: boolean },
): ReportSection[] {
  const { t, money } = format;
  const entries = entriesUntil(view.closedAt, allEntries);
  // A closed report prefers the stored summary, so its figures stay as they were at close even if
  // entries arrive afterwards.
  const figures = (!live && view.summary) || summariseTillEntries(entries, view);
  const listed = entries.filter(({ entry_type }) => entry_type !== 'sale');
  // Blind applies only while live; once the session is closed the full report is shown.
  const report: Report = { ...format, view, entries, listed, figures, isLive: live, isBlind: live && blind };
  const unlessBlind = (rows: Rows) => (report.isBlind ? [] : rows);
  const staffRows = figures.byStaff.map(({ name, bills, sales }) => ({
    label: name || '—',
    qty: bills,
    value: money(sales),
  }));

  // The order here is the order on screen and on paper.
  return [
    { title: t('till.details'), rows: detailRows(report) },
    { title: t('till.cash'), rows: cashRows(report) },
    closingCountSection(report),
    {
      title: t('till.paymentMethods'),
      rows: unlessBlind(figures.methods.flatMap((method) => tillMethodRows(method, report))),
    },
    { title: t('till.sales'), rows: salesRows(report) },
    { title: t('till.refundsAndVoids'), rows: unlessBlind(reversalRows(report)) },
    { title: t('till.cashMovements'), rows: movementRows(report) },
    { title: t('till.byStaff'), rows: unlessBlind(staffRows) },
  ].filter(({ rows }) => rows.length > 0);
}

const SIGNATURE_LINE = '_'.repeat(16);

export function toTillPrintLines(
  sections: readonly ReportSection[],
  signatures: readonly string[] = [],
): PrintReportRow[] {
  // Each label gets its own line to sign on. Without labels, the blank spacer row is left out too.
  const lines = signatures.map((label) => ({ title: `${label}: ${SIGNATURE_LINE}` }));
  // Every method has an "Entered" and a "Variance": flush left, nobody sees whose they are.
  const indented = sections.map((section) => ({
    ...section,
    rows: section.rows.map((row) => (row.indent ? { ...row, label: `  ${row.label}` } : row)),
  }));
  return [...toPrintRows(indented), ...(lines.length > 0 ? [{ subject: ' ' }, ...lines] : [])];
}
