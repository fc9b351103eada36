/*
 * Gives the membership settings sections their shared data and one way to save. The settings are
 * read from the store, while save pushes changes through the member operations and reports the
 * outcome in a notice.
 */
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useCurrencySign, useMemberOperations } from '@/members/hooks/useMembers';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import type { OutletMembershipSettings } from '@/sync/operations/masterData/settingWrites';

export function useMembershipSettings() {
  const { t } = useTranslation();
  const { pushMembershipSettings } = useMemberOperations();

  /** `done` is said once the back end has the change. */
  async function save(changes: OutletMembershipSettings, done?: string): Promise<void> {
    // A failure is announced even when no done text was given; a success without one stays silent.
    const isSaved = await pushMembershipSettings(changes);
    if (!isSaved) showNotice({ title: t('member.settingNotSaved'), alertType: 'error' });
    else if (done) showNotice({ title: done, alertType: 'success' });
  }

  // Comparing with true makes isManager a plain boolean, false when there is no effective
  // operator.
  return {
    settings: useAppSelector((state) => state.membership),
    isManager: useActiveOperator().effectiveOperator?.isManager === true,
    currency: useCurrencySign(),
    save,
  };
}
