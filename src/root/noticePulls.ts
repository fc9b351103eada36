import { refreshEinvoiceConfig } from '@/invoice/operations/einvoiceRefresh';
import { fetchRemoteSettings } from '@/kds/operations/station/remoteSettings';
import { syncItemSupaById, syncItemsSupa } from '@/sync/operations/masterData/itemPull';
import * as tables from '@/sync/operations/masterData/masterTables';
import { pullNoticedEntries } from '@/sync/operations/members/journalPull';
import { syncMembershipSupa, syncMembershipSupaById } from '@/sync/operations/members/memberPull';
import type { NoticePull, NoticePulls } from '@/sync/operations/realtime/startRealtimeListener';
import { syncItemStockSupa, syncItemStockSupaByItemId } from '@/sync/operations/stock/stockPull';
import { requestTillSync } from '@/sync/operations/till/tillSync';
import { fetchFromSupabase, syncVoucherSupaById } from '@/sync/operations/vouchers/campaignPull';
import { syncMemberVoucherById, syncMemberVouchersSupa } from '@/sync/operations/vouchers/memberVouchers';
import { pullNewestRedemptions } from '@/sync/operations/vouchers/redemptionPull';

/** By the names that notices use, which for three tables are not the tables' own. */
export const NOTICE_PULLS: NoticePulls = new Map<string, NoticePull>([
  ['items', (terminal, { id }) => (id ? syncItemSupaById(terminal, id) : syncItemsSupa(terminal))],
  [
    'item_stock',
    (terminal, { id, outletIds }) =>
      id ? syncItemStockSupaByItemId(terminal, id, outletIds) : syncItemStockSupa(terminal),
  ],
  ['categories', tables.syncCategoriesSupa],
  ['outlets', tables.syncOutletsSupa],
  ['operators', tables.syncOperatorsSupa],
  ['sub_functions', tables.syncSubFunctionsSupa],
  ['tables', tables.syncTablesSupa],
  ['table_sections', tables.syncTableSectionsSupa],
  ['pos_details', tables.syncPosDetailsSupa],
  ['refund_types', tables.syncRefundTypesSupa],
  ['kp_assign', tables.syncKpAssignSupa],
  ['modifiers', tables.syncModifiersSupa],
  ['rel_items_modifiers', tables.syncModifiersSupa],
  ['payment_options', tables.syncPaymentMethodsSupa],
  ['sales_categories', tables.syncSalesCategoriesSupa],
  ['tax', tables.syncTaxSupa],
  ['companies', tables.syncCompaniesSupa],
  ['promo_code', tables.syncPromoCodeSupa],
  ['membership', (terminal, { id }) => (id ? syncMembershipSupaById(terminal, id) : syncMembershipSupa(terminal))],
  ['membership_transaction', (terminal, { id, ids }) => pullNoticedEntries(terminal, ids ?? (id ? [id] : []))],
  ['vouchers', (terminal, { id }) => (id ? syncVoucherSupaById(terminal, id) : fetchFromSupabase(terminal))],
  ['voucher_redemption', pullNewestRedemptions],
  [
    'member_vouchers',
    (terminal, { id }) => (id ? syncMemberVoucherById(terminal, id) : syncMemberVouchersSupa(terminal)),
  ],
  ['till_settings', requestTillSync],
  ['till_sessions', requestTillSync],
  ['kds_station_settings', fetchRemoteSettings],
  ['einvoice_settings', refreshEinvoiceConfig],
]);
