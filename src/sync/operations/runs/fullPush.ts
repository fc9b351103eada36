import { OfflineGuardError } from '@/core/backend';
import { unsentSaleIds } from '@/core/database';
import { formatErrorMessage } from '@/core/errors';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { hasUnsentSales, pushUnsyncedTransactions, pushUnsyncedTransItems } from '../bills/billUpload';
import { currentGeneration, StaleRunError } from '../foundations/generation';
import { logFailure, reportSyncFailure } from '../foundations/syncFailures';
import { hasUnsentSoldOut, pushSoldOutMarks } from '../masterData/soldOut';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from '../members/memberUpload';
import { hasUnsentOnboardingInfo, pushOnboardingInfo } from '../onboarding/onboardingUpload';
import { pushStaffPunches } from '../punches/punchUpload';
import { hasUnsentStock, updateItemStocks } from '../stock/stockPush';
import { hasUnsentTillRecords, pushTillRecords } from '../till/tillUpload';
import { hasUnsentRedemptions, pushUnsyncedRedemptionsSupa } from '../vouchers/redemptionUpload';
import { syncPromptsOf } from './syncPrompts';

/** Whoever stands at the terminal may be busy with a guest. */
const STUCK_NOTICE_MS = 20_000;

interface PushStep {
  name: string;
  hasUnsent(terminal: Terminal): boolean;
  /** Sends all it can, and rejects when something stayed behind. */
  run(terminal: Terminal): Promise<void>;
}

/** The push, in order. Whatever has something to send adds its step here. */
const PUSH_STEPS: readonly PushStep[] = [
  { name: 'stock', hasUnsent: hasUnsentStock, run: updateItemStocks },
  { name: 'bills', hasUnsent: hasUnsentSales, run: pushUnsyncedTransactions },
  { name: 'lines', hasUnsent: hasUnsentSales, run: pushUnsyncedTransItems },
  { name: 'members', hasUnsent: hasUnsentMembers, run: pushUnsyncedMembersSupa },
  { name: 'voucherRedemptions', hasUnsent: hasUnsentRedemptions, run: pushUnsyncedRedemptionsSupa },
  { name: 'soldOut', hasUnsent: hasUnsentSoldOut, run: pushSoldOutMarks },
  { name: 'till', hasUnsent: hasUnsentTillRecords, run: pushTillRecords },
  { name: 'punches', hasUnsent: ({ db }) => db.query('StaffTimePunchV2').exists(), run: pushStaffPunches },
  { name: 'onboarding', hasUnsent: hasUnsentOnboardingInfo, run: pushOnboardingInfo },
];

export function hasUnsentData(terminal: Terminal): boolean {
  return PUSH_STEPS.some((step) => step.hasUnsent(terminal));
}

/** Runs every step, then rejects with a line for each that failed. Offline it rejects with `OfflineGuardError`. */
export async function pushUnsyncedDataSupabase(terminal: Terminal): Promise<void> {
  if (!terminal.store.getState().outletAuth.companySchema) return;
  if (!terminal.backend.isAppOnline()) throw new OfflineGuardError();
  const generation = currentGeneration(terminal);
  const failures: string[] = [];
  for (const { name, hasUnsent, run } of PUSH_STEPS) {
    try {
      if (hasUnsent(terminal)) await run(terminal);
    } catch (error) {
      reportSyncFailure('push', name, error);
      failures.push(`${name}: ${formatErrorMessage(error)}`);
    }
    generation.assertCurrent();
  }
  if (failures.length > 0) throw new Error(failures.join('\n'));
}

/** Tells staff once when sales begin to stay behind. A mark on the screen then stands for as long as they do. */
function tellOfSales(terminal: Terminal, isPushStuck: boolean): void {
  const prompts = syncPromptsOf(terminal);
  const before = prompts.get();
  if (isPushStuck === before.isPushStuck) return;
  prompts.set({ isPushStuck });
  if (!isPushStuck || before.isSessionExpired) return;
  const [title, description] = [i18n.t('sync.salesStuck'), i18n.t('sync.salesStuckDesc')];
  showNotice({ title, description, alertType: 'warn', duration: STUCK_NOTICE_MS });
}

/** The push for work that must go on whatever becomes of it: a failure is only told, and offline is none. */
export async function tryPush(terminal: Terminal): Promise<void> {
  if (!terminal.backend.isAppOnline()) return;
  try {
    await pushUnsyncedDataSupabase(terminal);
    tellOfSales(terminal, false);
  } catch (error) {
    logFailure('Sync error:', error);
    const { db, backend } = terminal;
    const isOurs = !(error instanceof StaleRunError) && db.isOpen && backend.isAppOnline();
    if (isOurs) tellOfSales(terminal, unsentSaleIds(db).length > 0);
  }
}
