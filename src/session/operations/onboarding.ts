import type { OnboardingInfo } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { logWarningActivity } from '@/sync/operations/activity/activityLog';
import { upsertOnboardingInfo } from '@/sync/operations/onboarding/onboardingUpload';
import { type NewOwner, type OnboardingAnswers, toOnboardingInfo } from '../rules/onboardingAnswers';

/** The owner is not told whether the code was taken; a refusal is left in the activity log for the support. */
async function applyOnboardingReferralCode(terminal: Terminal, info: OnboardingInfo): Promise<void> {
  const { userId: onboardingUserId, referralCode, hearAboutUs, storeName } = info;
  const { error } = await terminal.backend.supabaseClient.rpc('apply_onboarding_referral_code', {
    code: referralCode,
    metadata: { onboardingUserId, hearAboutUs, storeName },
    p_company_id: null,
  });
  if (!error) return;
  console.warn('[Onboarding] referral apply failed:', error);
  await logWarningActivity(terminal, {
    authUserId: onboardingUserId,
    surface: 'onboarding',
    message: 'Referral code validation failed during onboarding.',
    errorCode: error.message,
    metadata: { referralCode, onboardingUserId },
  });
}

/** Fails only when the answers cannot be stored here. What the back end does not take goes up with a later push. */
export async function saveOnboardingInfo(
  terminal: Terminal,
  owner: NewOwner,
  answers: OnboardingAnswers,
): Promise<void> {
  const info = toOnboardingInfo(owner, answers, terminal.now());
  const { error } = await upsertOnboardingInfo(terminal, [info]);
  if (error) console.warn('[Onboarding] supabase push failed:', error);
  terminal.db.write((tx) => tx.upsert('OnboardingInfo', { ...info, synced: !error }));
  if (info.referralCode && terminal.backend.isAppOnline()) await applyOnboardingReferralCode(terminal, info);
}
