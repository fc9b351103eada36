/*
 * Puts the operator's way in together from the workplace, the first data pull and the chosen mode.
 * The workplace fields set the outlet and terminal, and the outlet's settings then decide whether
 * a PIN login, a plain login button or the time clock is drawn. Trouble with the pull appears as
 * notes above the fields.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { LoadingModal } from '@/components/dialogs';
import { useAppSelector } from '@/core/store';
import { useBootstrapPull } from '@/session/hooks/useBootstrapPull';
import { usePosInUseWarning } from '@/session/hooks/usePosInUse';
import { useWorkplace } from '@/session/hooks/useWorkplace';
import { AuthHeading, AuthShell } from '../shell/AuthShell';
import { ClockHeading } from './ClockHeading';
import { CashierLogin, PinLogin, TimeClock } from './entries';
import { type LoginMode, LoginModeSwitch } from './LoginModeSwitch';
import { Note } from './Note';
import { OutletLogoutButton } from './OutletLogoutButton';
import styles from './operatorLogin.module.css';
import { WorkplaceFields } from './WorkplaceFields';

/** Where staff say which outlet and terminal this is, and log in or clock in and out by PIN. */
export function OperatorLoginScreen() {
  const { t } = useTranslation();
  const accountName = useAppSelector((state) => state.outletAuth.outletName);
  const pull = useBootstrapPull();
  const workplace = useWorkplace();
  const { outlet, pos } = workplace;
  const [chosenMode, setMode] = useState<LoginMode>('login');
  // The choice counts only where the outlet has attendance. After a change to an outlet without
  // it, the switch is gone, and a time clock left open could not be closed; so login is shown,
  // while the choice is kept for an outlet that has it.
  const mode = outlet?.isEnableAttendance ? chosenMode : 'login';
  const isPlaced = outlet !== undefined && pos !== undefined;
  // Hooks may not be called conditionally, so this one also runs with undefined ids before a place
  // is chosen.
  usePosInUseWarning(outlet?.id, pos?.POSID);

  return (
    <AuthShell topRight={<OutletLogoutButton />}>
      <div className={styles.form}>
        {outlet?.isEnableAttendance && <LoginModeSwitch mode={mode} onChange={setMode} />}
        {mode === 'clock' ? <ClockHeading /> : <AuthHeading title={t('userAuth.title')}>{accountName}</AuthHeading>}
        {pull.waitsForNetwork && <Note icon="GlobeOff" title={t('outletAuth.noInternetTitle')} isTrouble />}
        {pull.hasFailed && (
          <Note icon="CircleAlert" title={t(pull.hasCompany ? 'sync.failed' : 'outletAuth.noCompany')} isTrouble>
            <Button variant="plain" icon="RotateCcw" onClick={pull.retry}>
              {t('actions.retry')}
            </Button>
          </Note>
        )}
        <WorkplaceFields workplace={workplace} />
        {mode === 'clock' && <TimeClock isPlaced={isPlaced} />}
        {mode === 'login' &&
          (outlet?.isEnableOperator ? <PinLogin /> : <CashierLogin hasOutlet={Boolean(outlet)} isPlaced={isPlaced} />)}
      </div>
      <LoadingModal isOpen={pull.isLoading} />
    </AuthShell>
  );
}
