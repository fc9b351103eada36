/*
 * Joins the database to the report rules. Each exported report pairs the record types whose change
 * outdates its figures with a `read` that picks the records of a scope and passes them to its
 * compute function in pieces. What a report counts is partly decided here, by filters on empty
 * orders, status and outlet, and partly in the compute function. Nothing is cached in this module:
 * `read` looks up categories, payment methods and settings anew at every call.
 */
import dayjs from 'dayjs';
import type { DatabaseReader, TypeName } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { readTillContext } from '@/till/operations/openSession';
import { cashTestOf, paymentMethodRefs } from '@/till/operations/tillEntries';
import { makeCheckModeResolver } from '@/till/rules/paymentLines';
import { computeItemsBreakdown, ITEM_COLUMNS, type ItemsBreakdown } from '../rules/itemsReport';
import { computeMemberActivity, type MemberActivity } from '../rules/memberReport';
import { computeMembershipFigures, type MembershipFigures } from '../rules/membershipReport';
import { wholeDays } from '../rules/periods';
import { computeProfitBreakdown, PROFIT_COLUMNS, type ProfitBreakdown } from '../rules/profitReport';
import {
  ALL_SALES_CATEGORIES,
  computeSalesCategoryBreakdown,
  type SalesCategoryBreakdown,
} from '../rules/salesCategoryReport';
import { computeSalesBreakdown } from '../rules/salesReport';
import { BILL_COLUMNS, LINE_COLUMNS, type SalesBreakdown, type SalesContext } from '../rules/salesSums';
import {
  computeStaffBreakdown,
  STAFF_BILL_COLUMNS,
  STAFF_LINE_COLUMNS,
  type StaffBreakdown,
} from '../rules/staffReport';
import type { Steps } from '../rules/steps';
import {
  billPieces,
  isEmptyOrder,
  journalPieces,
  mapPieces,
  outletsOnly,
  paidLinePieces,
  type ReportScope,
  unsoldBillPieces,
  withBills,
  withParties,
  withVoidedTotals,
} from './pieces';

/**
 * `now` is a function, so the membership report asks for the current day at the moment it is read.
 */
export type Reporter = Pick<Terminal, 'db' | 'store' | 'now'>;

/** `Choice` is what its screen offers beside the period. */
export interface Report<Figures, Choice = unknown> {
  /** A change to records of these types makes the figures outdated. */
  follows: readonly TypeName[];
  /**
   * For the item, member and membership reports the compute function is a generator: calling
   * `read` builds its arguments at once, but its body starts only when the steps are run.
   */
  read(terminal: Reporter, scope: ReportScope & Choice): Steps<Figures>;
}

const SALES = ['TransactionV2', 'TransItemV2'] as const;
/**
 * The bills and lines, plus the types behind `salesContext`: a renamed category changes the
 * wording of a report without any bill being touched.
 */
const SALES_IN_CONTEXT = [...SALES, 'CategoryV2', 'PaymentMethodV2', 'TillSettingsV2'] as const;

const categoriesOf = (db: DatabaseReader) =>
  db.query('CategoryV2').select(['categoryNo', 'titleName', 'categorySortingNo']).all();

/**
 * Built once per `read` and then shared by all its bills, so they are judged by the same settings
 * and payment methods.
 */
function salesContext(terminal: Reporter): SalesContext {
  const checks = readTillContext(terminal).settings.payment_checks;
  return {
    categories: categoriesOf(terminal.db),
    checkModeOf: makeCheckModeResolver(paymentMethodRefs(terminal.db), checks),
  };
}

export const SALES_REPORT: Report<SalesBreakdown> = {
  follows: SALES_IN_CONTEXT,
  read(terminal, scope) {
    const { db } = terminal;
    // Empty orders are dropped before the voided totals and parties are added, so those two steps
    // run only over bills that count.
    const pieces = billPieces(db, scope, LINE_COLUMNS, (span) => {
      const bills = span.select(BILL_COLUMNS).all();
      const counted = bills.filter((bill) => !isEmptyOrder(db, bill));
      return withParties(db, withVoidedTotals(db, counted));
    });
    return computeSalesBreakdown(pieces, salesContext(terminal));
  },
};

export const SALES_CATEGORY_REPORT: Report<SalesCategoryBreakdown, { salesCategoryId: number }> = {
  follows: SALES_IN_CONTEXT,
  read(terminal, scope) {
    const { db } = terminal;
    const isOneCategory = scope.salesCategoryId !== ALL_SALES_CATEGORIES;
    // Tax details are loaded only when a single category is asked for. The inner `as const` keeps
    // the column names literal, so that the type of the lines follows from the list.
    const columns = [...LINE_COLUMNS, 'titleName', ...(isOneCategory ? (['taxDtls'] as const) : [])] as const;
    const lines = paidLinePieces(db, scope, columns, (bills) =>
      withParties(db, bills.select([...BILL_COLUMNS, 'outletId']).all()),
    );
    // Bills from `unsoldBillPieces` go in as a second source beside the paid lines, for the same
    // scope.
    return computeSalesCategoryBreakdown(lines, unsoldBillPieces(db, scope), {
      ...salesContext(terminal),
      isOneCategory,
    });
  },
};

export const ITEMS_REPORT: Report<ItemsBreakdown> = {
  follows: [...SALES, 'CategoryV2'],
  // Needs neither payment methods nor settings, which is why `follows` leaves them out.
  read: ({ db }, scope) =>
    computeItemsBreakdown(paidLinePieces(db, scope, ITEM_COLUMNS, outletsOnly), categoriesOf(db)),
};

export const PROFIT_REPORT: Report<ProfitBreakdown> = {
  follows: [...SALES, 'ItemV2'],
  // The cost comes from the item's present record, not from the line that was sold. A changed cost
  // therefore alters past periods too, and `ItemV2` has to be followed. An item that is gone or
  // has no cost counts with 0.
  read: ({ db }, scope) =>
    computeProfitBreakdown(
      paidLinePieces(db, scope, PROFIT_COLUMNS, outletsOnly),
      (itemId) => db.get('ItemV2', itemId)?.productionCost ?? 0,
    ),
};

export const STAFF_REPORT: Report<StaffBreakdown> = {
  follows: SALES,
  // The status is tested in the query, so bills that are not paid are never loaded.
  read: ({ db }, scope) =>
    computeStaffBreakdown(
      billPieces(db, scope, STAFF_LINE_COLUMNS, (span) =>
        span.where("status == 'Paid'").select(STAFF_BILL_COLUMNS).all(),
      ),
    ),
};

export const MEMBERSHIP_REPORT: Report<MembershipFigures> = {
  follows: ['Membership', 'MembershipTransaction', 'PaymentMethodV2'],
  read({ db, now }, { outletId, range }) {
    // Today from its first to its last millisecond. New members are those of today, whatever range
    // was picked.
    const { start, end } = wholeDays(dayjs(now()));
    const members = db.query('Membership');
    const today = members.where('memberRegisteredAt >= $0 AND memberRegisteredAt <= $1', start.toDate(), end.toDate());
    // Without an outlet both counts are 0. With one they still cover the whole register, as
    // members are not filtered by outlet.
    const register = {
      totalMembers: outletId ? members.count() : 0,
      newMembers: outletId ? today.count() : 0,
      nameOf: (id: string) => db.get('Membership', id)?.name,
      isCash: cashTestOf(db),
    };
    // `computeMembershipFigures` does not look at the status, so records that are not paid must be
    // dropped here.
    const paid = mapPieces(journalPieces(db, 'outletId', outletId, range), (records) =>
      records.filter(({ status }) => status === 'Paid'),
    );
    return computeMembershipFigures(register, paid);
  },
};

export const MEMBER_REPORT: Report<MemberActivity, { memberId: string; isLifetime: boolean }> = {
  follows: ['MembershipTransaction', 'TransactionV2'],
  read(terminal, { outletId, range, memberId, isLifetime }) {
    const { db } = terminal;
    // For a lifetime the range is undefined, which lifts the limit on the period. The journal is
    // searched by member, so the outlet is tested afterwards, and before `withBills`, which then
    // handles only the records that remain.
    const pieces = mapPieces(journalPieces(db, 'memberId', memberId, isLifetime ? undefined : range), (records) =>
      withBills(
        db,
        records.filter((record) => record.outletId === outletId),
      ),
    );
    return computeMemberActivity(pieces, salesContext(terminal).checkModeOf);
  },
};
