/*
 * Shows the kitchen station's own network, cloud, ticket and upload state, and copies a fuller
 * report to the clipboard. The figures come from the diagnostics hook, and the report combines
 * them with the kds state from the store.
 */
import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Card } from '@/components/surfaces';
import { APP_INFO } from '@/core/desktop';
import { formatErrorMessage } from '@/core/errors';
import { type AlertType, showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { useKdsDiagnostics } from '@/kds/hooks/useKdsServices';
import { KDS_PROTOCOL_VERSION } from '@/kds/rules/protocol';
import { formatAddress } from '@/kds/rules/screenSetup';
import { stationReport } from '@/kds/rules/stationReport';
import forms from '../forms.module.css';
import styles from './station.module.css';

/**
 * LTS is a locale time with seconds, which dayjs understands only with its localizedFormat plugin.
 * A time that isn't set yet becomes a dash.
 */
const timeOf = (at: Date | undefined) => (at ? dayjs(at).format('LTS') : '—');

export function DiagnosticsCard() {
  const { t } = useTranslation();
  const { store, now } = useTerminal();
  const own = useKdsDiagnostics();
  const address = own.ip ? formatAddress(own) : '—';
  // The server error is added only while the station isn't listening.
  const state = own.listening ? t('kds.station.listening') : `${t('kds.station.notListening')} ${own.serverError}`;
  const tickets = { count: own.openTickets, last: timeOf(own.lastTicket?.at), path: own.lastTicket?.path ?? '—' };

  // The store and the clock are read at the press, whereas own is the snapshot of the latest
  // render. Writing to the clipboard is asynchronous and can be refused, so success is announced
  // only after it resolves, and a refusal shows its error code. Both notices carry isForKitchens.
  function shareKdsReport() {
    const answer = (alertType: AlertType, title: string) => showNotice({ title, alertType, isForKitchens: true });
    navigator.clipboard.writeText(stationReport(store.getState().kds, own, APP_INFO.version, now())).then(
      () => answer('success', t('kds.station.reportCopied')),
      (error) => answer('error', t('kds.error.withCode', { code: formatErrorMessage(error) })),
    );
  }

  return (
    <Card title={t('kds.station.diagnosticsTitle')}>
      <ul className={styles.diagnostics}>
        <li>{t('kds.station.diagLan', { address, state })}</li>
        <li>{t('kds.station.diagCloud', { state: own.cloud, detail: own.cloudRefusal })}</li>
        <li>{t('kds.station.diagTickets', tickets)}</li>
        <li>{t('kds.station.diagUpload', { time: timeOf(own.lastUploadAt), error: own.lastUploadError })}</li>
        <li>{t('kds.station.diagVersion', { app: APP_INFO.version, protocol: KDS_PROTOCOL_VERSION })}</li>
      </ul>
      <p className={forms.hint}>{t('kds.station.keysHint')}</p>
      <div className={forms.buttons}>
        <Button variant="tinted" icon="Share2" onClick={shareKdsReport}>
          {t('kds.station.shareReport')}
        </Button>
      </div>
    </Card>
  );
}
