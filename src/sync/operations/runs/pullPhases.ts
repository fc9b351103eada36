import type { Terminal } from '@/core/terminal';
import { type BillPullOptions, syncTransactionsSupa, syncTransItemsSupa } from '../bills/billPull';
import { syncItemsButKnownPictures, syncItemsSupa } from '../masterData/itemPull';
import * as tables from '../masterData/masterTables';
import { syncMembershipTransactionsSupa } from '../members/journalPull';
import { syncMembershipSupa } from '../members/memberPull';
import { syncItemStockSupa } from '../stock/stockPull';
import { syncVouchersSupa } from '../vouchers/campaignPull';
import { syncMemberVouchersSupa } from '../vouchers/memberVouchers';
import { syncVoucherRedemptionsSupa } from '../vouchers/redemptionPull';

export interface PullOptions extends BillPullOptions {
  /** Leaves out the items' pictures that are here already. */
  newPicturesOnly?: boolean;
}

/** Rejects when it fails. It heeds those of the options that mean something for its table. */
type PullTask = (terminal: Terminal, options: PullOptions) => Promise<unknown>;

export interface PullPhase {
  name: string;
  /** By name. They run at the same time. */
  tasks: Readonly<Record<string, PullTask>>;
}

/** Lines first: a bill that shows up must have its lines. */
const BILL_PHASES: readonly PullPhase[] = [
  { name: 'transactions-fetch', tasks: { transItems: syncTransItemsSupa } },
  { name: 'transactions-fetch', tasks: { transactions: syncTransactionsSupa } },
];

const pullItems: PullTask = (terminal, options) =>
  options.newPicturesOnly ? syncItemsButKnownPictures(terminal) : syncItemsSupa(terminal, options);

/** What the back office owns, but for stock, codes and campaigns. */
const MASTER_PHASES: readonly PullPhase[] = [
  { name: 'companies', tasks: { companies: tables.syncCompaniesSupa } },
  {
    name: 'outlet-master',
    tasks: {
      outlets: tables.syncOutletsSupa,
      subFunctions: tables.syncSubFunctionsSupa,
      tables: tables.syncTablesSupa,
      tableSections: tables.syncTableSectionsSupa,
    },
  },
  {
    name: 'pos-config',
    tasks: {
      posDetails: tables.syncPosDetailsSupa,
      refundTypes: tables.syncRefundTypesSupa,
      kpAssign: tables.syncKpAssignSupa,
    },
  },
  {
    name: 'pricing-config',
    tasks: {
      modifiers: tables.syncModifiersSupa,
      paymentMethods: tables.syncPaymentMethodsSupa,
      salesCategories: tables.syncSalesCategoriesSupa,
      tax: tables.syncTaxSupa,
    },
  },
  {
    name: 'menu-master',
    tasks: { operators: tables.syncOperatorsSupa, items: pullItems, categories: tables.syncCategoriesSupa },
  },
];

const INVENTORY_PHASE: PullPhase = {
  name: 'inventory',
  tasks: { itemStock: syncItemStockSupa, promoCode: tables.syncPromoCodeSupa },
};

/** The full pull, in order. An area with a table of its own adds its task here, and its name to "syncTables". */
export const PULL_PHASES: readonly PullPhase[] = [
  ...MASTER_PHASES,
  // What bills turn out to have sold after all is taken off the counts that are here.
  INVENTORY_PHASE,
  ...BILL_PHASES,
  {
    name: 'membership',
    tasks: {
      membership: syncMembershipSupa,
      membershipTransactions: syncMembershipTransactionsSupa,
      voucher: syncVouchersSupa,
      memberVouchers: syncMemberVouchersSupa,
      voucherRedemptions: syncVoucherRedemptionsSupa,
    },
  },
];

/** What is otherwise pulled from a cursor, behind which a row can change unseen. */
export const RECONCILE_PHASES: readonly PullPhase[] = [
  ...BILL_PHASES,
  { name: 'membership', tasks: { membershipTransactions: syncMembershipTransactionsSupa } },
];

/** What can have changed in the back office while no notice could arrive. */
export const BACK_OFFICE_PHASES: readonly PullPhase[] = [
  ...MASTER_PHASES,
  INVENTORY_PHASE,
  { name: 'membership', tasks: { voucher: syncVouchersSupa } },
];

/** What the operator's login needs, one after the other. */
export const BOOTSTRAP_PULLS = [
  tables.syncCompaniesSupa,
  tables.syncOutletsSupa,
  tables.syncPosDetailsSupa,
  tables.syncOperatorsSupa,
];
