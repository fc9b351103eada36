/*
 * Greets the new store's owner after onboarding and moves them on into the app. The main button
 * signs in with the credentials received as props, then replaces the navigation state with the
 * sign-in route. A failed login comes back through the hook's `error` state and not through the
 * awaited call, so an effect turns it into a notice. The dashboard button stands apart from this
 * and hands its address to the desktop shell.
 */
import { useNavigation } from '@react-navigation/core';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { desktopBridge } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { AppIcon } from '@/resources/icons';
import { useOutletLogin } from '@/session/hooks/outletSession';
import type { Credentials } from '@/session/operations/outletLogin';
import styles from './SuccessPage.module.css';

/**
 * `as const` keeps the text keys and icon names as literal types, so `t` and `AppIcon` can check
 * them. The text also serves as the React key and has to stay unique.
 */
const HINTS = [
  { text: 'onboarding.success.hintAdd', icon: 'Plus' },
  { text: 'onboarding.success.hintEdit', icon: 'Pencil' },
  { text: 'onboarding.success.hintRestock', icon: 'Trash2' },
] as const;

/**
 * The click handler doesn't await this promise, so a rejection is caught here, or it would surface
 * as an unhandled one.
 */
const openDashboard = (address: string) =>
  desktopBridge.openExternal(address).catch((error) => console.warn('[Onboarding] open dashboard failed:', error));

export function SuccessPage({ store, credentials }: { store: string; credentials: Credentials }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { DASHBOARD_WEB_URL } = useTerminal().config;
  const { loginOutlet, error } = useOutletLogin();
  // Stays set while the page slides away.
  const [isLeaving, setLeaving] = useState(false);
  const [failure] = error;

  // The owner then stands at the sign-in form, and should know why.
  useEffect(() => {
    if (failure) showNotice({ title: failure, alertType: 'error' });
  }, [failure]);

  // The flag goes up before the await, so the button is busy from the first click on. Nothing here
  // lowers it again, since the route is replaced once the login call resolves.
  async function continueToApp() {
    setLeaving(true);
    await loginOutlet(credentials);
    // The password goes with this route.
    navigation.reset({ routes: [{ name: 'AuthScreen' }] });
  }

  return (
    <main className={styles.success}>
      <div className={styles.badge}>
        <AppIcon icon="Check" size={56} strokeWidth={3} />
      </div>
      <h1 className={styles.title}>{t('onboarding.success.title')}</h1>
      <p className={styles.subtitle}>{t('onboarding.success.subtitle', { store })}</p>
      <ul className={styles.hints}>
        {HINTS.map(({ text, icon }) => (
          <li key={text}>
            <AppIcon icon={icon} size={16} />
            {t(text)}
          </li>
        ))}
      </ul>
      <footer className={styles.actions}>
        <Button large autoFocus busy={isLeaving} onClick={continueToApp}>
          {t('onboarding.continueToApp')}
          <AppIcon icon="ArrowRight" size={20} />
        </Button>
        {DASHBOARD_WEB_URL && (
          <Button variant="plain" icon="ExternalLink" onClick={() => openDashboard(DASHBOARD_WEB_URL)}>
            {t('onboarding.goToDashboard')}
          </Button>
        )}
      </footer>
    </main>
  );
}
