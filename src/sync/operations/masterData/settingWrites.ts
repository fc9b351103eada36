import type { Backend, RequestFailure } from '@/core/backend';
import type { TableLayoutType } from '@/core/database';
import type { MembershipSettings, VoucherPriorityOrder } from '@/core/store';

// What of the back office's data a terminal may change. The local copy follows with the next pull.

export type OutletMembershipSettings = Partial<Omit<MembershipSettings, 'cashbackExpiryDays'>> & {
  voucherPriorityOrder?: VoucherPriorityOrder;
};

interface UpdateResult {
  /** The updated rows. */
  data: unknown[] | null;
  error: RequestFailure;
  status: number;
}

const MEMBERSHIP_COLUMNS = [
  'isMembershipEnabled',
  'isDisablePoints',
  'pointsEarnRate',
  'pointsRedeemRate',
  'isAutoAddPointsCredit',
  'isAutoAddPointsPayment',
  'pointsExpiryExtensionDays',
  'isPointsExpiryEnabled',
  'creditBonusTiers',
  'voucherPriorityOrder',
] as const;

async function updateRow(backend: Backend, schema: string, table: string, id: string, values: object) {
  try {
    const result = await backend.supabaseClient.schema(schema).from(table).update(values).eq('id', id).select();
    const { data, error, status } = result;
    // A row that is gone, or that the account may not change, is no error to the back end; a bare 404 is none to the
    // library, which then gives no list at all.
    return { data, error: error ?? (data?.length ? null : `${table}: no row was updated`), status };
  } catch (error) {
    return { data: null, error: error instanceof Error ? error : String(error), status: 404 };
  }
}

/** A setting that is not given keeps its value. Never throws. */
export function updateOutletMembershipSettings(
  backend: Backend,
  schema: string,
  outletId: string,
  settings: OutletMembershipSettings,
): Promise<UpdateResult> {
  const values = Object.fromEntries(MEMBERSHIP_COLUMNS.map((column) => [column, settings[column]]));
  return updateRow(backend, schema, 'outlets', outletId, values);
}

/** `posId` is the `id` of the terminal's record. Never throws. */
export function updatePosTableLayout(
  backend: Backend,
  schema: string,
  posId: string,
  layoutType: TableLayoutType,
): Promise<UpdateResult> {
  const values = { table_layout_type: layoutType, tableNumber_auto: layoutType === 'auto_table' };
  return updateRow(backend, schema, 'pos_details', posId, values);
}

/**
 * The company-wide counts on the items themselves; selling goes by each outlet's own. A result for each; never throws.
 * @public
 */
export function updateItemsStockQty(
  backend: Backend,
  schema: string,
  counts: readonly { id: string; stock_qty: number }[],
): Promise<UpdateResult[]> {
  return Promise.all(counts.map(({ id, stock_qty }) => updateRow(backend, schema, 'items', id, { stock_qty })));
}
