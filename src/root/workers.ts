import type { ComponentType } from 'react';
import { startMenuRanking } from '@/catalogue/operations/menuRanking';
import { MissedDockets, NoKitchen } from '@/components/printing';
import { startDatabaseWarmUp } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { startGateways } from '@/gateways/operations/startGateways';
import { startDruvexLink } from '@/integrations/operations/druvexLink';
import { startGrabFoodBridge } from '@/integrations/operations/grabFoodBridge';
import { startWebhooks } from '@/integrations/operations/webhookSender';
import { startEinvoiceChangeNotices } from '@/invoice/operations/einvoiceChangeNotices';
import { startEinvoiceConfig } from '@/invoice/operations/einvoiceConfig';
import { startKdsBridge } from '@/kds/operations/bridge';
import { startKitchenDispatch } from '@/printing/operations/kitchenDispatch';

import { startLogoPreparation } from '@/printing/operations/logoPreparation';

import { startCashDrawers } from '@/printing/operations/receiptPrinting';
import { startPrinterMemory } from '@/printing/operations/sender';

import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { startSalesCategoryChoice } from '@/sales/operations/salesCategory';
import { KdsPosBanner } from '@/screens/kds/KdsPosBanner';
import { SyncManager } from '@/screens/sync/SyncManager';
import { startCurrencyRefresh, startMoneyDefaults } from '@/session/operations/companyCurrency';
import { startPunchUpload } from '@/session/operations/timeClock';
import { startActivityLog } from '@/sync/operations/activity/activityLog';
import { startBillUploads } from '@/sync/operations/bills/startBillUploads';
import { startSoldOutPush } from '@/sync/operations/masterData/soldOut';
import { startMemberUploads } from '@/sync/operations/members/startMemberUploads';
import { startGuestLineChecks } from '@/sync/operations/realtime/guestLines';
import { startRealtimeListener } from '@/sync/operations/realtime/startRealtimeListener';
import { startSessionWatch } from '@/sync/operations/runs/sessionExpiry';
import { startSyncManager } from '@/sync/operations/runs/startSyncManager';
import { startStockPush } from '@/sync/operations/stock/stockPush';
import { startTillSync } from '@/sync/operations/till/tillSync';
import { startVoucherUploads } from '@/sync/operations/vouchers/startVoucherUploads';
import { startTableWording } from '@/tables/operations/startTableWording';
import { startEntryReadAhead } from '@/till/operations/entryRows';
import { NOTICE_PULLS } from './noticePulls';

/** What runs for the life of the page, started in this order after the clean start. Each returns its stop. */
export const WORKERS: ((terminal: Terminal) => () => void)[] = [
  // First: whatever follows may work out or show an amount.
  startMoneyDefaults,
  startCurrencyRefresh,
  startPunchUpload,
  startTableWording,
  startSalesCategoryChoice,
  startPriceSummaryUpdater,
  startPrinterMemory,
  startCashDrawers,
  startKitchenDispatch,
  startKdsBridge,
  startBillUploads,
  startVoucherUploads,
  startTillSync,
  startMemberUploads,
  startGateways,
  startEinvoiceConfig,
  startEinvoiceChangeNotices,
  startWebhooks,
  startDruvexLink,
  startGrabFoodBridge,
  startDatabaseWarmUp,
  startMenuRanking,
  startLogoPreparation,
  startEntryReadAhead,
  startStockPush,
  startSoldOutPush,
  startActivityLog,
  startSessionWatch,
  startSyncManager,
  startGuestLineChecks,
  (terminal) => startRealtimeListener(terminal, NOTICE_PULLS),
];

/** What workers have to show, over whichever screen is open. */
export const OVERLAYS: Record<string, ComponentType> = { SyncManager, KdsPosBanner, MissedDockets, NoKitchen };
