/*
 * Sums up one member's journal and words it together with the member's balance and stored items.
 * `computeMemberActivity` passes over the records once, splitting payments for orders from
 * payments for credit. `wordMemberReport` then builds a full set of sections for the screen and a
 * shorter one for paper from the same figures. Balances and stored items come from the member's
 * record as it stands, so the chosen period affects only the activity.
 */
import type { Membership } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { MemberStoredItem } from '@/core/store';
import { dayText } from '@/members/rules/dates';
import { isOpeningCredit, isTopUp } from '@/members/rules/journal';
import { hasExpired, readStoredItems } from '@/members/rules/storedItems';
import { paymentTitle } from '@/payments/rules/paymentMethods';
import type { Translate } from '@/resources/texts';
import { buildTillPaymentLines, type CheckModeResolver, linesToReturn } from '@/till/rules/paymentLines';
import { averageBill } from './figures';
import { Groups, totalOf } from './groups';
import { countOf, type JournalRecord, NONE } from './journal';
import { groupRows, indented, namedMethods } from './salesWording';
import { type ReportSection, type ReportView, toPrintRows } from './sections';
import { type Pieces, passOver, type ResultOf } from './steps';

/**
 * The title under which payments by credit are grouped. It must match the method's name exactly,
 * letter case included, or `totalCreditSpent` stays 0.
 */
const CREDIT = 'Credit';

/** Over one member's records of every status. Credit that was bought or given is no order. */
export function* computeMemberActivity(
  records: Pieces<JournalRecord & { change: number }>,
  checkModeOf: CheckModeResolver,
) {
  // Payments for orders and payments for credit are kept apart, so that topping up cannot make a
  // method the favourite.
  const methods = new Groups();
  const topUps = new Groups();
  const sums = {
    totalSpent: 0,
    totalOrders: 0,
    totalCreditEarned: 0,
    totalPointsEarned: 0,
    totalPointsSpent: 0,
    refundCount: 0,
    voidCount: 0,
  };
  // The order of the tests matters, as each early return shuts a record out of the sums below it.
  // A paid order reaches all of them, a sale of credit stops before the order count, opening
  // credit stops before the payments, and any other status adds at most to the refund or void
  // count.
  yield* passOver(records, (record) => {
    if (record.status === 'Refunded') sums.refundCount++;
    if (record.status === 'Voided') sums.voidCount++;
    if (record.status !== 'Paid') return;
    // Earned credit and points are taken before opening credit and top-ups are sorted out, so what
    // those bring in is included.
    sums.totalCreditEarned += record.creditEarned ?? 0;
    sums.totalPointsEarned += record.pointsEarned ?? 0;
    sums.totalPointsSpent += record.pointsSpent ?? 0;
    if (isOpeningCredit(record)) return;
    const isSaleOfCredit = isTopUp(record);
    // Renamed to the shape that `buildTillPaymentLines` takes. `record.change` goes in beside it,
    // so the lines are worked out from what was tendered and the change together.
    const tendered = record.payments.map(({ payMethodName, payAmt }) => ({ method: payMethodName, amount: payAmt }));
    for (const { method, amount } of linesToReturn(buildTillPaymentLines(tendered, record.change, checkModeOf))) {
      // A record counts once for each of its lines: an order paid half in cash and half by card
      // adds 1 to both methods, so the quantities can add up to more than `totalOrders`. A
      // negative total adds its amount but no count.
      (isSaleOfCredit ? topUps : methods).add(method, countOf(record), amount);
    }
    // Credit is counted as spent when it pays for an order. Adding its purchase as well would
    // count the same money twice.
    if (isSaleOfCredit) return;
    sums.totalOrders++;
    sums.totalSpent += record.grandTotal;
  });
  // Two orders of 1000 and 1501 give a total of 2501 and an average of 1250.5, rounded to 1251.
  // Without orders the average is 0, without payments the credit spent is 0 and the favourite is a
  // dash.
  return {
    ...sums,
    avgOrderValue: averageBill({ sales: sums.totalSpent, bills: sums.totalOrders }),
    totalCreditSpent: methods.of(CREDIT).amount,
    paymentBreakdown: methods.all,
    favouritePayment: methods.highest('qty')?.title ?? NONE,
    creditTopUpBreakdown: topUps.all,
    totalCreditTopUp: totalOf(topUps.all),
  };
}

/**
 * Taken from what the generator returns, so a figure added there is known to the wording without a
 * second declaration.
 */
export type MemberActivity = ResultOf<typeof computeMemberActivity>;

/**
 * `isLifetime` only picks a word for the heading here. It has to be the choice with which
 * `activity` was read, since nothing compares the two. `now` decides which stored items have
 * expired.
 */
interface MemberReport {
  member: Membership;
  activity: MemberActivity;
  isLifetime: boolean;
  now: Date;
}

/**
 * An empty text is replaced by the dash just as null is, so a member without an e-mail still gets
 * a row.
 */
const words = (label: string, text: string | null) => ({ label, value: text || NONE, isWords: true });

/**
 * Splits the stored items by one test and its opposite at the same `now`, so an item lands in
 * exactly one list. An item without an expiry date says so instead of showing a date.
 */
function storedRows({ member, now }: MemberReport, t: Translate) {
  const items = readStoredItems(member.storedItems);
  const row = ({ itemName, qty, expiryDate }: MemberStoredItem, mark: string, state: 'expires' | 'expired') => ({
    ...words(
      mark + itemName,
      expiryDate ? t(`memberReport.${state}`, { date: dayText(expiryDate) }) : t('memberReport.noExpiry'),
    ),
    qty,
  });
  return {
    active: items.filter((item) => !hasExpired(item, now)).map((item) => row(item, '', 'expires')),
    expired: items.filter((item) => hasExpired(item, now)).map((item) => row(item, '⚠ ', 'expired')),
  };
}

function buildMemberReportSections(report: MemberReport, t: Translate): ReportSection[] {
  const { member, activity, isLifetime } = report;
  const { active, expired } = storedRows(report, t);
  // `qty` is the number of top-ups and `amount` the money. Both are renamed because the rows below
  // use the same words for other figures.
  const { qty: topUps, amount: toppedUp } = activity.totalCreditTopUp;
  const pointsExpiry = member.pointsExpiry ? dayText(member.pointsExpiry) : t('memberReport.noExpiry');
  // The order here is the order on screen. Rows with `qty` hold counts or points, rows with
  // `value` hold formatted money or text.
  const sections: ReportSection[] = [
    {
      title: t('memberReport.memberInfo'),
      icon: 'User',
      rows: [
        words(t('memberReport.memberName'), member.name),
        words(t('memberReport.memberPhone'), member.phone),
        words(t('memberReport.memberEmail'), member.email),
        words(t('memberReport.memberRegistered'), dayText(member.memberRegisteredAt)),
      ],
    },
    {
      title: t('memberReport.memberBalance'),
      icon: 'Wallet',
      rows: [
        { label: t('memberReport.memberCreditBalance'), value: formatMoney(member.memberCredit) },
        { label: t('memberReport.memberPointsBalance'), qty: member.memberPoints },
        words(t('memberReport.memberPointsExpiry'), pointsExpiry),
      ],
    },
    {
      title: `${t('memberReport.memberActivity')} (${t(isLifetime ? 'memberReport.lifetime' : 'memberReport.period')})`,
      icon: 'Activity',
      rows: [
        { label: t('memberReport.memberTotalOrders'), qty: activity.totalOrders },
        { label: t('memberReport.memberTotalSpent'), value: formatMoney(activity.totalSpent) },
        { label: t('memberReport.memberAvgOrderValue'), value: formatMoney(activity.avgOrderValue) },
        { label: t('memberReport.memberCreditEarned'), value: formatMoney(activity.totalCreditEarned) },
        { label: t('memberReport.memberCreditSpent'), value: formatMoney(activity.totalCreditSpent) },
        { label: t('memberReport.memberPointsEarned'), qty: activity.totalPointsEarned },
        { label: t('memberReport.memberPointsSpent'), qty: activity.totalPointsSpent },
      ],
    },
    {
      title: t('memberReport.memberPaymentMethods'),
      icon: 'CreditCard',
      rows: [
        words(t('memberReport.memberFavourite'), paymentTitle(activity.favouritePayment, t)),
        ...groupRows(namedMethods(activity.paymentBreakdown, t)),
      ],
    },
    {
      title: t('memberReport.memberCreditTopUp'),
      icon: 'Wallet',
      rows: [
        { label: t('memberReport.totalCreditTopUp'), qty: topUps, value: formatMoney(toppedUp) },
        ...indented(groupRows(namedMethods(activity.creditTopUpBreakdown, t))),
      ],
    },
    {
      title: t('memberReport.memberVoidRefund'),
      icon: 'Undo2',
      rows: [
        { label: t('memberReport.memberRefundedOrders'), qty: activity.refundCount },
        { label: t('memberReport.memberVoidedOrders'), qty: activity.voidCount },
      ],
    },
    {
      title: t('memberReport.memberStoredItems'),
      icon: 'Package',
      rows: active.length > 0 ? active : [{ label: t('memberReport.noStoredItems') }],
    },
    { title: t('memberReport.memberExpiredItems'), icon: 'Package', rows: expired },
  ];
  // Only the section of expired items can be empty, and it is then left out with its title. The
  // others have fixed rows, or a placeholder as the stored items do.
  return sections.filter(({ rows }) => rows.length > 0);
}

/** Shorter than the screen: no e-mail, no top-ups, no expired items. Counts are texts, so that a 0 is printed. */
function buildMemberReportPrintLines(report: MemberReport, t: Translate) {
  // The figures are those of the screen, but most labels come from the `individualMemberReport`
  // texts, so a label changed for one is not changed for the other.
  const { member, activity, isLifetime } = report;
  // Rows of stored items are shared with the screen, including their `memberReport` wording for
  // expiry dates.
  const { active } = storedRows(report, t);
  const span = t(isLifetime ? 'individualMemberReport.lifetime' : 'individualMemberReport.period');
  return toPrintRows([
    {
      title: t('individualMemberReport.memberInfo'),
      rows: [
        words(t('individualMemberReport.memberName'), member.name),
        { label: t('individualMemberReport.memberPhone'), value: member.phone || NONE },
        words(t('individualMemberReport.memberRegistered'), dayText(member.memberRegisteredAt)),
      ],
    },
    {
      title: t('individualMemberReport.balance'),
      rows: [
        { label: t('individualMemberReport.creditBalance'), value: formatMoney(member.memberCredit) },
        { label: t('individualMemberReport.pointsBalance'), qty: String(member.memberPoints) },
        words(
          t('individualMemberReport.pointsExpiry'),
          member.pointsExpiry ? dayText(member.pointsExpiry) : t('memberReport.noExpiry'),
        ),
      ],
    },
    {
      title: `${t('individualMemberReport.memberActivity')} (${span})`,
      rows: [
        { label: t('individualMemberReport.totalOrders'), qty: String(activity.totalOrders) },
        { label: t('individualMemberReport.totalSpent'), value: formatMoney(activity.totalSpent) },
        { label: t('individualMemberReport.avgOrderValue'), value: formatMoney(activity.avgOrderValue) },
        { label: t('individualMemberReport.creditEarned'), value: formatMoney(activity.totalCreditEarned) },
        { label: t('individualMemberReport.creditSpent'), value: formatMoney(activity.totalCreditSpent) },
        { label: t('individualMemberReport.pointsEarned'), qty: String(activity.totalPointsEarned) },
        { label: t('individualMemberReport.pointsSpent'), qty: String(activity.totalPointsSpent) },
      ],
    },
    {
      title: t('individualMemberReport.paymentMethods'),
      rows: [
        words(t('individualMemberReport.favourite'), paymentTitle(activity.favouritePayment, t)),
        ...groupRows(namedMethods(activity.paymentBreakdown, t)),
      ],
    },
    {
      title: t('individualMemberReport.voidRefund'),
      rows: [
        { label: t('individualMemberReport.refundedOrders'), qty: String(activity.refundCount) },
        { label: t('individualMemberReport.voidedOrders'), qty: String(activity.voidCount) },
      ],
    },
    {
      title: t('individualMemberReport.storedItems'),
      rows: active.length > 0 ? active : [{ label: t('individualMemberReport.noStoredItems') }],
    },
  ]);
}

/**
 * Screen and paper are worded from one `report` object, so their amounts and counts cannot differ.
 */
export function wordMemberReport(report: MemberReport, t: Translate): ReportView {
  return {
    tiles: [
      { label: t('memberReport.totalOrders'), value: report.activity.totalOrders },
      { label: t('memberReport.totalSpent'), value: formatMoney(report.activity.totalSpent) },
    ],
    sections: buildMemberReportSections(report, t),
    printData: buildMemberReportPrintLines(report, t),
  };
}
