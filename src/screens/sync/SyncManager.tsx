import { useTranslation } from 'react-i18next';
import { LoadingModal } from '@/components/dialogs';
import { useAppSelector } from '@/core/store';
import { useSyncPrompts } from '@/sync/hooks/useSyncPrompts';
import { SessionExpiredModal } from './SessionExpiredModal';

const REFUSAL_TEXTS = { offline: 'network.noInternet', wrongAccount: 'sessionExpired.wrongAccount' } as const;

/** The visible part of the background sync, over whichever screen is open. */
export function SyncManager() {
  const { t } = useTranslation();
  const email = useAppSelector(({ outletAuth }) => outletAuth.outletName);
  // Cooks must see their tickets, also while the sync runs after a reconnection.
  const isKitchen = useAppSelector(({ kds }) => kds.deviceMode === 'kds');
  const { isLoading, isSessionExpired, restoreSession, dismissSessionPrompt } = useSyncPrompts();

  async function signIn(password: string): Promise<string | null> {
    const refusal = await restoreSession(password);
    return refusal && (refusal.reason === 'failed' ? refusal.message : t(REFUSAL_TEXTS[refusal.reason]));
  }

  return (
    <>
      <LoadingModal isOpen={isLoading && !isSessionExpired && !isKitchen} />
      <SessionExpiredModal isOpen={isSessionExpired} email={email} onSignIn={signIn} onLater={dismissSessionPrompt} />
    </>
  );
}
