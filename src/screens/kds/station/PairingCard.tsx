/*
 * Shows the address and pair code of this station, with a line below for each peer in the store.
 * The code and the peers come from the kds slice, while the address and the live connections come
 * from useKdsDiagnostics; the two sources are joined on posDeviceId to tell a connected peer from
 * an idle one. A new code is dispatched only from the confirm dialog, which the button opens
 * through isAsking.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Card } from '@/components/surfaces';
import { type KdsPeer, REGENERATE_KDS_PAIR_CODE, useAppDispatch, useAppSelector } from '@/core/store';
import { useKdsDiagnostics } from '@/kds/hooks/useKdsServices';
import { formatAddress } from '@/kds/rules/screenSetup';
import { dateText } from '@/resources/texts';
import { KDS_STATUS_IDLE_COLOR, KDS_STATUS_OK_COLOR } from '@/resources/theme';
import { Setting, StatusLine } from '../formParts';
import { KdsConfirm } from '../KdsConfirm';
import styles from './station.module.css';

/**
 * A peer without a name goes by its posDeviceId. A missing lastIp is filtered out before the join,
 * so no doubled separator is left behind.
 */
function PeerLine({ peer, isConnected }: { peer: KdsPeer; isConnected: boolean }) {
  const { t } = useTranslation();
  const time = peer.lastSeen ? dateText(peer.lastSeen, 'D MMM YYYY, h:mm A') : '—';
  const seen = isConnected ? t('kds.station.connectedNow') : t('kds.station.lastSeen', { time });
  return (
    <StatusLine color={isConnected ? KDS_STATUS_OK_COLOR : KDS_STATUS_IDLE_COLOR}>
      {[peer.name || peer.posDeviceId, peer.lastIp, seen].filter(Boolean).join(' · ')}
    </StatusLine>
  );
}

export function PairingCard() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const { pairCode, peers } = useAppSelector(({ kds }) => kds);
  const own = useKdsDiagnostics();
  const [isAsking, setAsking] = useState(false);
  // A stored peer whose id is not in this list is drawn idle with its last seen time. A connection
  // that has no stored peer gets no line at all.
  const connectedIds = own.connections.map(({ posDeviceId }) => posDeviceId);
  return (
    <Card title={t('kds.station.pairTitle')} description={t('kds.station.pairDescription')}>
      <div className={styles.pairing}>
        <dl>
          <dt>{t('kds.station.address')}</dt>
          <dd>{own.ip ? formatAddress(own) : t('kds.station.noNetwork')}</dd>
        </dl>
        <dl>
          <dt>{t('kds.station.code')}</dt>
          <dd className={styles.code}>{pairCode}</dd>
        </dl>
        <Button variant="tinted" icon="RotateCcw" onClick={() => setAsking(true)}>
          {t('kds.station.newCode')}
        </Button>
      </div>
      {peers.length > 0 && (
        <Setting title={t('kds.station.pairedPos')}>
          {peers.map((peer) => (
            <PeerLine key={peer.posDeviceId} peer={peer} isConnected={connectedIds.includes(peer.posDeviceId)} />
          ))}
        </Setting>
      )}
      <KdsConfirm
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={t('kds.station.newCodeTitle')}
        description={t('kds.station.newCodeBody')}
        action={t('kds.station.newCode')}
        isDestructive
        onConfirm={() => dispatch(REGENERATE_KDS_PAIR_CODE())}
      />
    </Card>
  );
}
