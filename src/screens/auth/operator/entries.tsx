/*
 * Holds the forms by which staff log in or punch the clock. The two with a PIN keep it in
 * `usePin`, hand it to a session hook and mark the entry as refused when that hook returns a falsy
 * result.
 */
import { useTranslation } from 'react-i18next';
import { Button, PrimaryButton } from '@/components/buttons';
import { PinEntry, usePin } from '@/components/keypads';
import { AppIcon } from '@/resources/icons';
import { useClockPunch, useOperatorLogin } from '@/session/hooks/operatorSession';
import type { PunchType } from '@/session/rules/staffPunches';
import { Note } from './Note';
import styles from './operatorLogin.module.css';

// The three ways in. Each holds its own PIN, so none is left over when the mode changes.

function LoginButton({ onPress, disabled }: { onPress: () => void; disabled: boolean }) {
  const { t } = useTranslation();
  return (
    <PrimaryButton
      buttonText={t('authBody.login')}
      faIcon={<AppIcon icon="ArrowRight" size={20} />}
      buttonAction={onPress}
      disabled={disabled}
      className={styles.login}
    />
  );
}

export function PinLogin() {
  const { submitOperatorLogin } = useOperatorLogin();
  const entry = usePin();
  // Shared by the keypad's enter key and the button, so both treat a refusal alike.
  const login = () => submitOperatorLogin(entry.pin) || entry.markRefused();
  return (
    <>
      <PinEntry entry={entry} onEnter={login} />
      <LoginButton onPress={login} disabled={entry.pin === ''} />
    </>
  );
}

/** For an outlet without operators, and for as long as there is no outlet at all. */
export function CashierLogin({ hasOutlet, isPlaced }: { hasOutlet: boolean; isPlaced: boolean }) {
  const { t } = useTranslation();
  // No PIN is asked for, so an empty one is submitted. The button waits until both outlet and
  // terminal are known.
  const { submitOperatorLogin } = useOperatorLogin();
  return (
    <>
      {hasOutlet && <Note icon="Info" title={t('userAuth.operatorDisabledForOutlet')} />}
      <LoginButton onPress={() => submitOperatorLogin('')} disabled={!isPlaced} />
    </>
  );
}

export function TimeClock({ isPlaced }: { isPlaced: boolean }) {
  const { t } = useTranslation();
  const { clockPunch } = useClockPunch();
  // The keypad below gets no `onEnter`, because enter could not tell clocking in from clocking
  // out.
  const entry = usePin();
  const disabled = !isPlaced || entry.pin === '';

  function punch(punchType: PunchType) {
    if (!clockPunch(entry.pin, punchType)) entry.markRefused();
    // Cleared after a refusal as well as a success. This disables both buttons again, so the next
    // person has to type their own PIN.
    entry.setPin('');
  }

  return (
    <>
      <PinEntry entry={entry} />
      <div className={styles.punches}>
        <Button large icon="LogIn" className={styles.clockIn} disabled={disabled} onClick={() => punch('in')}>
          {t('attendance.clockIn')}
        </Button>
        <Button large icon="LogOut" className={styles.clockOut} disabled={disabled} onClick={() => punch('out')}>
          {t('attendance.clockOut')}
        </Button>
      </div>
    </>
  );
}
