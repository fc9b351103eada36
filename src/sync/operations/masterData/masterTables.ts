/*
 * Declares how master data such as outlets, operators, categories and payment options gets from
 * the back end into the local database. A declaration goes to `tablePull`, which reads the whole
 * table, sorts it, decides what an empty result means, lets `prepare` complete the rows, swaps the
 * records in one write and then calls `afterWrite`. Without a `select`, the read covers the
 * company's own rows; the helpers at the top supply other reads, joins and follow-ups. Modifiers
 * go straight to `wholeTablePull`, since two tables must be replaced together.
 */
import { hashPin, pinSaltOf } from '@/core/database';
import { inIdleSlot } from '@/core/idle';
import { getMoneySettings, knownCurrency } from '@/core/money';
import { showNotice } from '@/core/notices';
import { type AppStore, SET_MEMBERSHIP_SETTINGS, SET_VOUCHER_PRIORITY } from '@/core/store';
import { perTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import {
  CATEGORY_ROWS,
  MODIFIER_LINK_ROWS,
  MODIFIER_ROWS,
  SALES_CATEGORY_ROWS,
  TAX_ROWS,
} from '../../rules/catalogueRows';
import { PAYMENT_OPTION_ROWS, PROMO_CODE_ROWS, REFUND_TYPE_ROWS, SUB_FUNCTION_ROWS } from '../../rules/checkoutRows';
import { type Row, sortedBy, textOf } from '../../rules/columns';
import { SECTION_ROWS, TABLE_ROWS } from '../../rules/floorPlanRows';
import {
  COMPANY_ROWS,
  KP_ASSIGN_ROWS,
  membershipSettingsOf,
  OPERATOR_ROWS,
  OUTLET_ROWS,
  POS_ROWS,
  voucherPriorityOf,
} from '../../rules/outletRows';
import { COUNTED, type CompanyScope } from '../foundations/companyScope';
import { readAllRows } from '../foundations/fetchPaged';
import { noteLeftOut } from '../foundations/leftOutRows';
import type { SyncTerminal } from '../foundations/tableTurns';
import { mayRead, replaceRecords, tablePull, wholeTablePull } from './tablePull';

/** A table of the default schema, which all companies share. */
function selectCommon(table: string, scope: CompanyScope, { backend }: SyncTerminal) {
  // The query goes through the terminal's client and not through the scope, so the scope's
  // generation is checked here, whenever a query is built.
  scope.generation.assertCurrent();
  return backend.supabaseClient.from(table).select('*', COUNTED);
}

/**
 * Goes by the id from the outlet's login; one that is empty or only spaces falls back to the
 * schema's name.
 */
function selectCompany(scope: CompanyScope, terminal: SyncTerminal) {
  const companyId = terminal.store.getState().outletAuth.companyId.trim();
  const companies = selectCommon('companies', scope, terminal);
  return companyId ? companies.eq('id', companyId) : companies.eq('company_schema', scope.schema);
}

/** From the outlet's row or its record. */
export function storeOutletSettings({ dispatch }: AppStore, outlet: Row): void {
  dispatch(SET_MEMBERSHIP_SETTINGS(membershipSettingsOf(outlet)));
  dispatch(SET_VOUCHER_PRIORITY(voucherPriorityOf(outlet)));
}

/**
 * Sees stored rows only: if the selected outlet is not among them, the first one's settings apply,
 * and with no rows the store stays as it is.
 */
function storeSettingsOfSelected(rows: Row[], { store }: SyncTerminal): void {
  const { selectedOutlet_id } = store.getState().generalSetting;
  const outlet = rows.find(({ id }) => id === selectedOutlet_id) ?? rows[0];
  if (outlet) storeOutletSettings(store, outlet);
}

/** A hash takes long on purpose, so each has an idle slot of its own. */
async function withPinHashes(rows: Row[], scope: CompanyScope, { db }: SyncTerminal): Promise<Row[]> {
  scope.generation.assertCurrent();
  // One salt, derived from the operators stored before this pull, serves all rows of it.
  const salt = pinSaltOf(db.query('OperatorV2').all());
  const hashed: Row[] = [];
  // `pin` is taken out of the row, so what goes on to the mapping and the database is the hash
  // alone. The hashes are made one after the other.
  for (const { pin, ...row } of rows)
    hashed.push({ ...row, pinHash: await inIdleSlot(() => hashPin(textOf(pin), salt)) });
  return hashed;
}

async function withPaymentMethods(options: Row[], scope: CompanyScope, terminal: SyncTerminal): Promise<Row[]> {
  const methods = await readAllRows({
    table: PAYMENT_OPTION_ROWS.table,
    buildPageQuery: () => selectCommon('payment_methods', scope, terminal),
    cursorField: 'id',
  });
  // An option without a matching method stays in the list, with `payment_methods` undefined.
  return options.map((option) => ({
    ...option,
    payment_methods: methods.find(({ id }) => id === option.paymentMethod_id),
  }));
}

const currencyWarnings = perTerminal(() => new Set<string>());

/** The sync's result names it each time, the banner only once, since companies are pulled after every outage. */
function warnOfUnknownCurrency([company]: Row[], terminal: SyncTerminal): void {
  const wrong = textOf(company?.currency);
  if (!wrong || knownCurrency(wrong)) return;
  const title = i18n.t('notifier.unknownCurrency', { wrong, used: getMoneySettings().currency });
  // Stands before the check of `warned`, so two pulls with the same unknown code give two notes
  // but one banner. Another unknown code gets a banner of its own.
  noteLeftOut(terminal, COMPANY_ROWS.table, [title]);
  const warned = currencyWarnings(terminal);
  if (!warned.has(wrong)) showNotice({ title, alertType: 'warn' });
  warned.add(wrong);
}

/**
 * An empty read ends the pull before the write if a company is stored, so neither the record nor
 * the warning is touched.
 */
export const syncCompaniesSupa = tablePull({
  rows: COMPANY_ROWS,
  select: selectCompany,
  sortBy: 'created_at',
  isNeverEmptied: true,
  afterWrite: warnOfUnknownCurrency,
  failure: ['Error syncing companies:', 'log'],
});

export const NO_OUTLETS_FAILURE = 'No outlet data received.';

/**
 * An empty read throws before the write, so the stored outlets and the settings taken from them
 * survive it.
 */
export const syncOutletsSupa = tablePull({
  rows: OUTLET_ROWS,
  sortBy: 'outlet_intId',
  emptyFailure: NO_OUTLETS_FAILURE,
  afterWrite: storeSettingsOfSelected,
  failure: ['Error syncing outlets:', 'error'],
});

export const syncSubFunctionsSupa = tablePull({
  rows: SUB_FUNCTION_ROWS,
  select: (scope, terminal) => selectCommon('sub_functions', scope, terminal),
  sortBy: 'subFuncId',
  emptyFailure: 'No sub-function data received.',
  failure: ['Error syncing sub-functions:', 'error'],
});

export const syncPosDetailsSupa = tablePull({
  rows: POS_ROWS,
  sortBy: 'id_int',
  emptyFailure: 'No response data.',
  failure: ['Error syncing POS details:', 'error'],
});

/**
 * The hashes are finished before the write starts, as `prepare` is awaited and the write itself
 * cannot wait.
 */
export const syncOperatorsSupa = tablePull({
  rows: OPERATOR_ROWS,
  sortBy: 'operatorNo',
  // Nobody could log in any more.
  isNeverEmptied: true,
  prepare: withPinHashes,
  failure: ['Error syncing operators:', 'error'],
});

/**
 * With neither `emptyFailure` nor `isNeverEmptied`, an empty read does clear the local table, once
 * `mayRead` has shown that the account can see an outlet.
 */
export const syncCategoriesSupa = tablePull({
  rows: CATEGORY_ROWS,
  sortBy: 'category_no',
  failure: ['Error syncing categories:', 'error'],
});

export const syncTablesSupa = tablePull({
  rows: TABLE_ROWS,
  sortBy: 'created_at',
  failure: ['Error syncing tables:', 'log'],
});

export const syncTableSectionsSupa = tablePull({
  rows: SECTION_ROWS,
  // The one table that has no owner to filter by.
  select: (scope) =>
    scope.from('table_sections').select('id, outlet_id, name, sort_order, is_active, layout_json', COUNTED),
  sortBy: 'sort_order',
  failure: ['Error syncing table sections:', 'log'],
});

export const syncRefundTypesSupa = tablePull({
  rows: REFUND_TYPE_ROWS,
  sortBy: 'created_at',
  failure: ['Error syncing refund types:', 'log'],
});

/**
 * Rows whose `slNo` is null are read separately and joined to the paged ones before sorting.
 */
export const syncKpAssignSupa = tablePull({
  rows: KP_ASSIGN_ROWS,
  pageBy: 'slNo',
  sortBy: 'slNo',
  failure: ['Error syncing kitchen printer assignments:', 'log'],
});

export const syncPaymentMethodsSupa = tablePull({
  rows: PAYMENT_OPTION_ROWS,
  // An option switched off for the POS is missing from the read and therefore deleted here: with A
  // and B stored and B switched off, the read gives A, and B goes.
  select: (scope) => scope.selectOwned('payment_options', '*', COUNTED).eq('isActive_pos', true),
  sortBy: 'created_at',
  prepare: withPaymentMethods,
  failure: ['Error syncing payment options:', 'log'],
});

export const syncSalesCategoriesSupa = tablePull({
  rows: SALES_CATEGORY_ROWS,
  sortBy: 'created_at',
  failure: ['Error syncing sales categories:', 'log'],
});

export const syncTaxSupa = tablePull({
  rows: TAX_ROWS,
  sortBy: 'created_at',
  failure: ['Error syncing tax:', 'log'],
});

export const syncPromoCodeSupa = tablePull({
  rows: PROMO_CODE_ROWS,
  sortBy: 'promo_code',
  failure: ['Error syncing promo codes:', 'error'],
});

/** Modifiers and their links change in one write, or an item would offer the wrong ones in between. */
export const syncModifiersSupa = wholeTablePull(
  'modifiers',
  ['Error syncing modifiers:', 'log'],
  async (terminal, scope) => {
    // Both reads must succeed before anything is written; if one fails, the old modifiers and
    // links stay.
    const [modifiers, links] = await Promise.all([
      readAllRows({
        table: 'modifiers',
        buildPageQuery: () => scope.selectOwned('modifiers', '*', COUNTED),
        cursorField: 'id',
      }),
      // A link need not have an id, so these go by their two ends.
      readAllRows({
        table: 'rel_items_modifiers',
        // A link with a null end has no place in the order that the pages follow.
        buildPageQuery: () =>
          scope
            .selectOwned('rel_items_modifiers', '*', COUNTED)
            .not('item_id', 'is', null)
            .not('modifier_id', 'is', null),
        watermarkField: 'item_id',
        cursorField: 'modifier_id',
      }),
    ]);
    // No modifiers may mean none exist or none may be read, and `mayRead` tells which. Links need
    // no such check: if modifiers came without them, the stored links are removed.
    if (modifiers.length === 0 && !(await mayRead(scope))) return;
    // Checked after the last await, so nothing can come between this and the write.
    scope.generation.assertCurrent();
    const leftOut = terminal.db.write((tx) => [
      ...replaceRecords(tx, MODIFIER_ROWS, sortedBy('modifierNo', modifiers)).leftOut,
      ...replaceRecords(tx, MODIFIER_LINK_ROWS, links).leftOut,
    ]);
    // Links that were left out are noted under 'modifiers' too; each line begins with its own
    // table's name.
    noteLeftOut(terminal, 'modifiers', leftOut);
  },
);
