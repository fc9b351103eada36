/*
 * Takes a PIN from on-screen keys or the keyboard and shows it as dots. The hook holds the PIN and
 * its refusals; the owner passes its result to the component as the entry, checks the PIN on Enter
 * and calls markRefused when it is wrong. Both kinds of key become an edit, a function from the
 * old PIN to the new, and go through one path that also takes the focus.
 */
import { type Dispatch, type SetStateAction, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon, type IconName } from '@/resources/icons';
import { pressOnContact } from '../gestures';
import styles from './PinEntry.module.css';

/**
 * Shorter PINs still show this many places; a longer one gets a dot for each character, so the row
 * gives no upper limit.
 */
const LEAST_DOTS = 4;
const UPPER_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];

type Edit = (pin: string) => string;
const append =
  (digit: string): Edit =>
  (pin) =>
    pin + digit;
const deleteLast: Edit = (pin) => pin.slice(0, -1);
const clear: Edit = () => '';
const EDITING_KEYS: Record<string, Edit> = { Backspace: deleteLast, Delete: clear, Escape: clear };

/** The PIN being typed, and how often one was refused. A refused PIN stays until the next digit begins another. */
export function usePin() {
  // The PIN and its refused mark share one state, so that an edit reads and replaces both
  // together.
  const [{ pin }, setTyped] = useState({ pin: '', isRefused: false });
  // A count and not a flag, so that a second refusal in a row still differs from the first.
  const [refusals, setRefusals] = useState(0);

  function setPin(edit: SetStateAction<string>) {
    const change = typeof edit === 'string' ? () => edit : edit;
    setTyped((typed) => {
      // Tries the edit to see whether it adds. With "12" refused, a 3 would give "123", so it is
      // applied to an empty PIN and leaves "3"; Backspace gives "1", which is shorter, so "12" is
      // corrected. An edit may run twice here and must be pure.
      const longer = change(typed.pin).length > typed.pin.length;
      return { pin: change(typed.isRefused && longer ? '' : typed.pin), isRefused: false };
    });
  }

  function markRefused() {
    setTyped((typed) => ({ ...typed, isRefused: true }));
    setRefusals((count) => count + 1);
  }
  return { pin, setPin, refusals, markRefused };
}

/**
 * The entry keys this by the number of refusals, so each refusal mounts it anew, with the shake
 * marked from the start.
 */
function PinDots({ length, shakes }: { length: number; shakes: boolean }) {
  return (
    <span className={styles.dots} data-shakes={shakes}>
      {Array.from({ length: Math.max(length, LEAST_DOTS) }, (_, place) => place).map((place) => (
        <span key={place} className={styles.dot} data-filled={place < length} />
      ))}
    </span>
  );
}

function PinPadKey({ label, icon, onPress }: { label: string; icon?: IconName; onPress: () => void }) {
  return (
    // A keyboard has these keys itself, so its Tab key passes them by.
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      className={icon ? styles.edit : styles.key}
      {...pressOnContact(onPress)}
    >
      {icon ? <AppIcon icon={icon} size={24} strokeWidth={2} /> : label}
    </button>
  );
}

/**
 * Laid out in order: 1 to 9, then delete, 0 and clear. There is no Enter key, so submitting needs
 * the keyboard or a button of the owner's.
 */
function PinPad({ setPin }: { setPin: (edit: Edit) => void }) {
  const { t } = useTranslation();
  const digitKey = (digit: string) => <PinPadKey key={digit} label={digit} onPress={() => setPin(append(digit))} />;
  return (
    <div className={styles.pad}>
      {UPPER_KEYS.map(digitKey)}
      <PinPadKey label={t('actions.delete')} icon="Delete" onPress={() => setPin(deleteLast)} />
      {digitKey('0')}
      <PinPadKey label={t('actions.clear')} icon="X" onPress={() => setPin(clear)} />
    </div>
  );
}

interface PinEntryProps {
  entry: { pin: string; setPin: Dispatch<SetStateAction<string>>; refusals: number };
  /** Default: "Password". */
  label?: string;
  /**
   * Gets no PIN; the owner reads it from its entry.
   */
  onEnter?: () => void;
}

/** Dots over a pad of keys. The keyboard types into it from anywhere on the screen, unless a dialog or list is open. */
export function PinEntry({ entry: { pin, setPin, refusals }, label, onEnter }: PinEntryProps) {
  const { t } = useTranslation();
  const labelId = useId();
  const field = useRef<HTMLFieldSetElement>(null);

  // Both the pad and the keyboard edit through here.
  function edit(change: Edit) {
    // Enter then submits the PIN, instead of pressing whichever button was used last.
    field.current?.focus({ preventScroll: true });
    setPin(change);
  }

  // The window listener is added once, yet this sees the props of the latest render.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, target } = event;
    // Shortcuts are left alone. A held digit counts once, while a held Backspace goes on deleting.
    if (event.ctrlKey || event.metaKey || event.altKey || (event.repeat && key !== 'Backspace')) return;
    const open =
      target instanceof Element && target.closest('[role="dialog"], [role="listbox"], [aria-expanded="true"]');
    // A dialog that contains this pad does not silence it; one elsewhere keeps its keys.
    if (open && !open.contains(field.current)) return;
    // A screen in a tab that was left keeps its listeners.
    if (field.current?.closest('[inert]')) return;
    const change = /^\d$/.test(key) ? append(key) : EDITING_KEYS[key];
    // Enter counts only from the pad itself or from the bare page, so a focused button or field
    // elsewhere keeps its own.
    if (change) edit(change);
    else if (key === 'Enter' && (target === field.current || target === document.body)) onEnter?.();
  });

  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);

  return (
    <fieldset ref={field} tabIndex={-1} aria-labelledby={labelId} className={styles.entry}>
      <div className={styles.display}>
        <span id={labelId}>{label ?? t('authBody.password')}</span>
        <PinDots key={refusals} length={pin.length} shakes={refusals > 0} />
      </div>
      <PinPad setPin={edit} />
    </fieldset>
  );
}
