/*
 * Works out how members spend and top up in a period, and words the result for screen and paper.
 * `computeMembershipFigures` makes one pass over paid journal records, grouping them by member, by
 * payment method and by kind of top-up, and picks the winners at the end. It relies on its caller
 * to drop records that are not paid. Sizes of the register, member names and the cash test are
 * handed in, so the computation itself needs no database.
 */
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { type Group, Groups, totalOf } from './groups';
import { countOf, hasCreditReceipt, type JournalRecord, NONE } from './journal';
import { type ReportSectionRow, type ReportView, toPrintRows } from './sections';
import { type Pieces, passOver, type ResultOf } from './steps';

/** The whole register, whatever the period and the outlet. */
interface Members {
  totalMembers: number;
  /** Registered today. */
  newMembers: number;
  /**
   * Asked only for the two winning members, after the pass, so names are not looked up for every
   * record.
   */
  nameOf(memberId: string): string | undefined;
  isCash(method: string): boolean;
}

/** Back offices write "E-Wallet" and "Debit Card". */
function creditMethodOf(method: string, isCash: Members['isCash']): string | undefined {
  // The returned names are the keys under which the top-ups are read back at the end, so the two
  // places have to agree. The cash test goes first and wins over the prefixes.
  if (isCash(method)) return 'Cash';
  // Compared without letter case or outer blanks, and only at the start: "E-Wallet" gives
  // "E-wallet" and "Debit Card" gives "Debit", while "Credit Card" gives undefined and is left out
  // of the top-ups.
  return ['E-wallet', 'Debit'].find((name) => method.trim().toLowerCase().startsWith(name.toLowerCase()));
}

export function* computeMembershipFigures(
  { totalMembers, newMembers, nameOf, isCash }: Members,
  paid: Pieces<JournalRecord>,
) {
  // Keyed by member id, so two members with the same name stay apart. The id is replaced by a name
  // only in the result.
  const spenders = new Groups();
  const methods = new Groups();
  const topUps = new Groups();
  const days = new Set<string>();
  const sums = { totalCreditEarned: 0, totalTransactions: 0, revenue: 0 };
  // A top-up of 5000 in cash followed by a partial refund of -2000, paid back in cash, leaves one
  // transaction, a revenue of 3000 and a cash top-up of 3000 with quantity 1, as the negative
  // record adds its amounts but no count.
  yield* passOver(paid, (record) => {
    const count = countOf(record);
    sums.totalCreditEarned += record.creditEarned ?? 0;
    sums.totalTransactions += count;
    sums.revenue += record.grandTotal;
    // The calendar day in local time. The set holds days with at least one paid record, which
    // later divide the revenue.
    days.add(record.startDatetime.toDateString());
    if (record.memberId) spenders.add(record.memberId, count, record.grandTotal);
    for (const { payMethodName, payAmt } of record.payments) {
      methods.add(payMethodName, count, payAmt);
      // False for a record without a credit receipt and undefined for a method of no known kind.
      // Either way the payment counts among the methods but not as a top-up.
      const credited = hasCreditReceipt(record) && creditMethodOf(payMethodName, isCash);
      if (credited) topUps.add(credited, count, payAmt);
    }
  });

  // No spender stays undefined, so that the wording can show a dash. A spender whose name is
  // missing or empty becomes 'Unknown'.
  const named = (spender?: Group) => spender && { ...spender, title: nameOf(spender.title) || 'Unknown' };
  const activeSpenders = spenders.all.length;
  // Both divisions are guarded: the share is 0 without members, and the average divides by at
  // least 1. The average is per day with business, not per calendar day: 30000 taken on two days
  // of a week gives 15000.
  return {
    ...sums,
    totalMembers,
    newMembers,
    activeSpenders,
    activeSpendersShare: totalMembers === 0 ? 0 : (activeSpenders / totalMembers) * 100,
    averageDailyRevenue: sums.revenue / Math.max(1, days.size),
    mostFrequentSpender: named(spenders.highest('qty')),
    topSpender: named(spenders.highest('amount')),
    mostPopularPayment: methods.highest('qty'),
    cashTopUp: topUps.of('Cash'),
    ewalletTopUp: topUps.of('E-wallet'),
    debitTopUp: topUps.of('Debit'),
    totalCredit: totalOf(topUps.all),
  };
}

export type MembershipFigures = ResultOf<typeof computeMembershipFigures>;

/**
 * Rounds to a multiple of 100 before formatting: 12345 becomes 12300 and 12350 becomes 12400.
 */
export function formatWholeUnitMoney(amount: number): string {
  return formatMoney(100 * Math.round(amount / 100));
}

/**
 * Without a winner the quantity is undefined and the value a dash.
 */
const winner = (group?: Group) => ({ qty: group?.qty, value: group?.title ?? NONE, isWords: true });

/**
 * Screen and paper share these rows. They differ in the group of texts and in `none`, which stands
 * for an amount of 0: blank on screen, a dash on paper.
 */
function creditRows(
  figures: MembershipFigures,
  t: Translate,
  texts: 'membershipReport' | 'membershipReportPrinting',
  none: string,
): ReportSectionRow[] {
  // An amount of 0 also hides the quantity, for instance when a top-up was refunded in full. The
  // test sees the exact amount, before rounding.
  const topUps = (name: 'totalCredit' | 'cashTopUp' | 'ewalletTopUp' | 'debitTopUp') => {
    const { qty, amount } = figures[name];
    return {
      label: t(`${texts}.${name}`),
      ...(amount !== 0 ? { qty, value: formatWholeUnitMoney(amount) } : { value: none }),
    };
  };
  return [
    topUps('totalCredit'),
    { label: t(`${texts}.mostPopularPayment`), ...winner(figures.mostPopularPayment) },
    topUps('cashTopUp'),
    topUps('ewalletTopUp'),
    topUps('debitTopUp'),
  ];
}

export function wordMembershipReport(figures: MembershipFigures, t: Translate): ReportView {
  const { totalMembers, totalTransactions, newMembers, activeSpenders } = figures;
  const creditEarned = formatWholeUnitMoney(figures.totalCreditEarned);
  const dailyRevenue = formatWholeUnitMoney(figures.averageDailyRevenue);
  // Rounded only for display: 1 active spender among 8 members is 12.5 and shows as 13%.
  const share = `${Math.round(figures.activeSpendersShare)}%`;
  const mostFrequent = winner(figures.mostFrequentSpender);
  const topSpender = { value: figures.topSpender?.title ?? NONE, isWords: true };
  // The screen puts counts in `qty` and the share beside the active spenders. Paper has them in
  // `value`, leaves the share out, and prints a dash for 0 new members or active spenders.
  return {
    tiles: [
      { label: t('membershipReport.totalMembers'), value: totalMembers },
      { label: t('membershipReport.totalCreditEarned'), value: creditEarned },
    ],
    sections: [
      {
        title: t('membershipReport.overall'),
        icon: 'TrendingUp',
        rows: [
          { label: t('membershipReport.totalMembers'), qty: totalMembers },
          { label: t('membershipReport.totalCreditEarned'), value: creditEarned },
          { label: t('membershipReport.averageDailyRevenue'), value: dailyRevenue },
          { label: t('membershipReport.totalTransactions'), qty: totalTransactions },
        ],
      },
      {
        title: t('membershipReport.members'),
        icon: 'Users',
        rows: [
          { label: t('membershipReport.newMembers'), qty: newMembers },
          { label: t('membershipReport.activeSpenders'), qty: share, value: activeSpenders },
          { label: t('membershipReport.mostFrequentSpender'), ...mostFrequent },
          { label: t('membershipReport.topSpender'), ...topSpender },
        ],
      },
      { title: t('membershipReport.credit'), icon: 'Wallet', rows: creditRows(figures, t, 'membershipReport', '') },
    ],
    printData: toPrintRows([
      {
        title: t('membershipReportPrinting.overall'),
        rows: [
          { label: t('membershipReportPrinting.totalMembers'), value: totalMembers },
          { label: t('membershipReportPrinting.totalCreditEarned'), value: creditEarned },
          { label: t('membershipReportPrinting.avgDailyRevenue'), value: dailyRevenue },
          { label: t('membershipReportPrinting.totalTransactions'), value: totalTransactions },
        ],
      },
      {
        title: t('membershipReportPrinting.members'),
        rows: [
          { label: t('membershipReportPrinting.newMembers'), value: newMembers || NONE },
          { label: t('membershipReportPrinting.activeSpenders'), value: activeSpenders || NONE },
          { label: t('membershipReportPrinting.mostFrequent'), ...mostFrequent },
          { label: t('membershipReportPrinting.topSpender'), ...topSpender },
        ],
      },
      { title: t('membershipReportPrinting.credit'), rows: creditRows(figures, t, 'membershipReportPrinting', NONE) },
    ]),
  };
}
