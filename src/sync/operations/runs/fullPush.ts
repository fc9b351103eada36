import { OfflineGuardError } from '@/core/backend';
import { type TypeName, unsentOf, unsentSaleIds } from '@/core/database';
import { formatErrorMessage } from '@/core/errors';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { causeAmong, wordFailure } from '@/core/wordFailure';
import { i18n } from '@/resources/texts';
import { hasUnsentSales, pushUnsyncedTransactions, pushUnsyncedTransItems } from '../bills/billUpload';
import { isRefusal } from '../bills/guardedWrites';
import { currentGeneration, StaleRunError } from '../foundations/generation';
import { logFailure, reportSyncFailure } from '../foundations/syncFailures';
import { pushSoldOutMarks } from '../masterData/soldOut';
import { pushUnsyncedMembersSupa } from '../members/memberUpload';
import { pushOnboardingInfo } from '../onboarding/onboardingUpload';
import { pushStaffPunches } from '../punches/punchUpload';
import { updateItemStocks } from '../stock/stockPush';
import { pushTillRecords } from '../till/tillUpload';
import { pushUnsyncedRedemptionsSupa } from '../vouchers/redemptionUpload';
import { askIfSessionLost } from './sessionExpiry';
import { syncPromptsOf } from './syncPrompts';

/** Whoever stands at the terminal may be busy with a guest. */
const STUCK_NOTICE_MS = 20_000;

interface PushStep {
  name: string;
  /** The types whose unsent records it sends. */
  sends: readonly TypeName[];
  /** For a step that has more to look at than those. */
  hasUnsent?(terminal: Terminal): boolean;
  /** Sends all it can, and rejects when something stayed behind. */
  run(terminal: Terminal): Promise<void>;
}

/** The push, in order. Whatever has something to send adds its step here. */
export const PUSH_STEPS: readonly PushStep[] = [
  { name: 'stock', sends: ['ItemStockV2'], run: updateItemStocks },
  { name: 'bills', sends: ['TransactionV2'], hasUnsent: hasUnsentSales, run: pushUnsyncedTransactions },
  { name: 'lines', sends: ['TransItemV2'], hasUnsent: hasUnsentSales, run: pushUnsyncedTransItems },
  { name: 'members', sends: ['Membership', 'MembershipTransaction'], run: pushUnsyncedMembersSupa },
  { name: 'voucherRedemptions', sends: ['VoucherRedemption'], run: pushUnsyncedRedemptionsSupa },
  { name: 'soldOut', sends: ['SoldOutMark'], run: pushSoldOutMarks },
  { name: 'till', sends: ['TillSessionV2', 'TillEntryV2'], run: pushTillRecords },
  { name: 'punches', sends: ['StaffTimePunchV2'], run: pushStaffPunches },
  { name: 'onboarding', sends: ['OnboardingInfo'], run: pushOnboardingInfo },
];

const hasUnsent = (terminal: Terminal, step: PushStep) =>
  step.hasUnsent?.(terminal) ?? step.sends.some((type) => unsentOf(terminal.db, type).exists());

export const hasUnsentData = (terminal: Terminal) => PUSH_STEPS.some((step) => hasUnsent(terminal, step));

/**
 * Runs every step while the back end can be reached, then rejects with a line for each that failed. Offline it rejects
 * with `OfflineGuardError`.
 */
export async function pushUnsyncedDataSupabase(terminal: Terminal): Promise<void> {
  if (!terminal.store.getState().outletAuth.companySchema) return;
  if (!terminal.backend.isAppOnline()) throw new OfflineGuardError();
  const generation = currentGeneration(terminal);
  const failures: string[] = [];
  for (const step of PUSH_STEPS) {
    try {
      if (hasUnsent(terminal, step)) await step.run(terminal);
    } catch (error) {
      reportSyncFailure('push', step.name, error);
      failures.push(`${step.name}: ${wordFailure(error)}`);
      // On a dead line each step would wait out its own time limit, and a logout waits for them all.
      const { backend } = terminal;
      if (!isRefusal(error) && !(backend.isAppOnline() && (await backend.checkNetwork()))) break;
    }
    generation.assertCurrent();
  }
  if (failures.length > 0) throw new Error(failures.join('\n'));
}

function showStuckSales(failure: string): void {
  const [title, description] = [i18n.t('sync.salesStuck'), causeAmong(failure, i18n.t('sync.salesStuckDesc'))];
  showNotice({ title, description, alertType: 'warn', duration: STUCK_NOTICE_MS });
}

/** Tells staff once when sales begin to stay behind. A mark on the screen then stands for as long as they do. */
function tellOfSales(terminal: Terminal, isPushStuck: boolean, pushFailure = ''): void {
  const prompts = syncPromptsOf(terminal);
  const before = prompts.get();
  prompts.set({ isPushStuck, pushFailure });
  if (isPushStuck && !before.isPushStuck && !before.isSessionExpired) showStuckSales(pushFailure);
}

/** Says why sales stay behind. Where that is for want of the password, it asks for it. */
export async function explainStuckSales(terminal: Terminal): Promise<void> {
  if (!(await askIfSessionLost(terminal))) showStuckSales(syncPromptsOf(terminal).get().pushFailure);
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
    if (isOurs) tellOfSales(terminal, unsentSaleIds(db).length > 0, formatErrorMessage(error));
  }
}
