/*
 * Shows one saved kitchen screen with its address, what it shows, its connection state and the
 * actions on it. The connection state comes from the dispatcher by kdsId, while the rest comes
 * from the destination prop. Editing opens inline within the card, and testing and removing open
 * dialogs over it.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Badge } from '@/components/indicators';
import { Notice } from '@/components/surfaces';
import { REMOVE_KDS_DESTINATION, useAppDispatch } from '@/core/store';
import { useKdsDispatcher } from '@/kds/hooks/useKdsServices';
import { kdsErrorText } from '@/kds/rules/errorText';
import { formatAddress } from '@/kds/rules/screenSetup';
import {
  KDS_STATUS_DANGER_COLOR,
  KDS_STATUS_IDLE_COLOR,
  KDS_STATUS_INFO_COLOR,
  KDS_STATUS_OK_COLOR,
  KDS_STATUS_WARN_COLOR,
} from '@/resources/theme';
import { StatusLine } from '../formParts';
import forms from '../forms.module.css';
import { KdsConfirm } from '../KdsConfirm';
import { DestinationEditor, type DestinationProps } from './DestinationEditor';
import { KdsTestModal } from './KdsTestModal';
import styles from './settings.module.css';

/**
 * Maps each LAN state to a colour and a translation key. The state is used directly as the index
 * and the result is destructured, so a new state needs an entry here or rendering throws. The
 * states offline and idle deliberately read the same to the user.
 */
const LAN_LINES = {
  connected: [KDS_STATUS_OK_COLOR, 'kds.status.lanConnected'],
  connecting: [KDS_STATUS_WARN_COLOR, 'kds.status.lanConnecting'],
  denied: [KDS_STATUS_DANGER_COLOR, 'kds.status.lanDenied'],
  offline: [KDS_STATUS_IDLE_COLOR, 'kds.status.lanOffline'],
  idle: [KDS_STATUS_IDLE_COLOR, 'kds.status.lanOffline'],
} as const;

/**
 * Each LAN text is given both the round trip time and the reason, and uses what it has a place
 * for. A time of 0 is shown as 0, because only null or undefined turns into the dash. The waiting
 * count appears above zero and takes the danger style once the screen is unreachable. If claimedAt
 * and cloudOnly are both set, the single notice shows the claimedAt warning.
 */
function ScreenState({ kdsId }: { kdsId: string }) {
  const { t } = useTranslation();
  const { lan, lanDetail, rttMs, cloud, cloudOnly, claimedAt, pending, unreachable } = useKdsDispatcher().status(kdsId);
  const [color, text] = LAN_LINES[lan];
  return (
    <div className={styles.state}>
      <StatusLine color={color}>{t(text, { ms: rttMs ?? '–', reason: kdsErrorText(lanDetail, t) })}</StatusLine>
      <StatusLine color={cloud ? KDS_STATUS_INFO_COLOR : KDS_STATUS_IDLE_COLOR}>
        {t(cloud ? 'kds.status.cloudOnline' : 'kds.status.cloudOffline')}
      </StatusLine>
      {pending > 0 && (
        <b className={unreachable ? forms.danger : undefined}>{t('kds.status.waiting', { count: pending })}</b>
      )}
      {(claimedAt || cloudOnly) && (
        <Notice tone="warn">{t(claimedAt ? 'kds.error.unproven' : 'kds.status.cloudOnlyWarning')}</Notice>
      )}
    </div>
  );
}

export function KdsDestinationCard({ destination, kitchenIds }: DestinationProps) {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const { kdsId, name, role, logicalNames } = destination;
  const [isEditing, setEditing] = useState(false);
  // One value for both dialogs means that test and remove can't be open together; undefined means
  // that neither is.
  const [dialog, setDialog] = useState<'test' | 'remove'>();
  const close = () => setDialog(undefined);

  // Prep screens get a badge per station, other roles a single badge with the role name. The
  // editor is mounted only while editing, so an address typed but not saved is gone after Done.
  // The dialogs stay mounted and are steered by isOpen, so they have to reset their own state on
  // closing.
  return (
    <article aria-label={name} className={styles.destination}>
      <header className={forms.split}>
        <h4>{name}</h4>
        <span className={forms.hint}>{formatAddress(destination)}</span>
      </header>
      <div className={forms.buttons}>
        {(role === 'prep' ? logicalNames : [t(`kds.role.${role}`)]).map((station) => (
          <Badge key={station} tone="info">
            {station}
          </Badge>
        ))}
      </div>
      <ScreenState kdsId={kdsId} />
      {isEditing && <DestinationEditor destination={destination} kitchenIds={kitchenIds} />}
      <div className={forms.buttons}>
        <Button variant="tinted" icon="Send" onClick={() => setDialog('test')}>
          {t('kds.settings.sendTest')}
        </Button>
        <Button variant="tinted" icon="Pencil" aria-expanded={isEditing} onClick={() => setEditing(!isEditing)}>
          {t(isEditing ? 'kds.common.done' : 'kds.settings.edit')}
        </Button>
        <Button variant="dangerTinted" icon="Trash2" onClick={() => setDialog('remove')}>
          {t('kds.settings.remove')}
        </Button>
      </div>
      <KdsTestModal isOpen={dialog === 'test'} onClose={close} destination={destination} />
      <KdsConfirm
        isOpen={dialog === 'remove'}
        onClose={close}
        title={t('kds.settings.removeTitle')}
        description={t('kds.settings.removeBody', { name })}
        action={t('kds.settings.remove')}
        isDestructive
        onConfirm={() => dispatch(REMOVE_KDS_DESTINATION(kdsId))}
      />
    </article>
  );
}
