import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { EmptyState } from '@/components/surfaces';
import { DesktopWebView } from '@/core/desktop/webView/DesktopWebView';
import { useTerminal } from '@/core/terminal';
import { handleCheckoutRedirect } from '@/gateways/operations/gatewayPayment';
import type { GatewayAttempt } from '@/gateways/rules/attempt';
import styles from './gateway.module.css';

/** The gateway shows its code only to a desktop browser. */
const USER_AGENT =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/123.0.0.0 Safari/537.36';

/** The gateway's own page. Its browser starts while the address is still being asked for. */
export function HostedPage({ attempt, loading }: { attempt: GatewayAttempt; loading: ReactNode }) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');
  const follow = ({ url }: { url: string }) => handleCheckoutRedirect(terminal, attempt, url);

  if (state === 'failed') {
    const retry = (
      <Button large onClick={() => setState('loading')}>
        {t('network.retry')}
      </Button>
    );
    return <EmptyState icon="WifiOff" title={t('gateway.pageNotLoaded')} action={retry} />;
  }
  return (
    <>
      <DesktopWebView
        source={{ uri: attempt.references.address }}
        userAgent={USER_AGENT}
        // Also before it loads: the result stands in the address, whether or not the landing page answers.
        onShouldStartLoadWithRequest={follow}
        onNavigationStateChange={follow}
        onLoadEnd={({ nativeEvent: { url } }) => {
          if (url.startsWith('http')) setState((before) => (before === 'loading' ? 'shown' : before));
        }}
        onError={() => setState('failed')}
      />
      {state === 'loading' && <div className={styles.cover}>{loading}</div>}
    </>
  );
}
