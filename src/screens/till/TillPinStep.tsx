/*
 * Asks for a PIN and turns it into a person for the flow that asked. Keys pass through `type` into
 * the PIN state, `submit` has `checkTillPin` judge it, and a person who passes goes to `onPerson`.
 * `WhoStep` and `ApprovalStep` wrap the same question and translate that answer into an event of
 * their flow.
 */
import { type ReactNode, type SetStateAction, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PinEntry, usePin } from '@/components/keypads';
import { useTerminal } from '@/core/terminal';
import type { TextKey } from '@/resources/texts';
import { checkTillPin } from '@/shift/operations/tillPeople';
import type { TillPerson } from '@/till/rules/tillContext';
import { BackButton, CancelButton, TillActionButton, TillScreenFrame } from './parts';
import styles from './till.module.css';
import { useTillNavigation } from './useTillNavigation';

/**
 * Digits beyond this are dropped without a message.
 */
const MOST_DIGITS = 12;

interface TillPinStepProps {
  title: string;
  subtitle: string;
  /**
   * Makes the check stricter and also changes the field's label and the button's default text.
   */
  managerOnly?: boolean;
  confirmLabel?: string;
  /** The button that leads away. */
  wayOut: ReactNode;
  onPerson(person: TillPerson): void;
}

/** Asks who is there. The PIN is held here alone, and so goes with the step. */
function TillPinStep({ title, subtitle, managerOnly, confirmLabel, wayOut, onPerson }: TillPinStepProps) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const { pin, setPin, refusals, markRefused } = usePin();
  // Holds the key of the text, which is translated only when drawn.
  const [refusal, setRefusal] = useState<TextKey>();

  // Stands in for `setPin` on the keypad, so it takes a text or an updater as a state setter does.
  // The cut comes after the edit: an updater that adds "4" to "123" gives "1234", and a thirteenth
  // digit leaves the twelve as they were.
  function type(edit: SetStateAction<string>) {
    // The old refusal goes as soon as someone types again.
    setRefusal(undefined);
    setPin((typed) => (typeof edit === 'string' ? edit : edit(typed)).slice(0, MOST_DIGITS));
  }

  function submit() {
    // The button is disabled while the PIN is empty, but `onEnter` comes here too.
    if (!pin) return;
    const check = checkTillPin(terminal, pin, { managerOnly });
    // Emptied whatever the outcome, so a refused PIN has to be typed again from the start.
    setPin('');
    if (check.ok) return onPerson(check.person);
    setRefusal(check.message);
    markRefused();
  }

  return (
    <TillScreenFrame
      title={title}
      subtitle={subtitle}
      actions={
        <>
          {wayOut}
          <TillActionButton disabled={pin === ''} onClick={submit}>
            {confirmLabel ?? t(managerOnly ? 'till.approve' : 'till.continue')}
          </TillActionButton>
        </>
      }
    >
      <div className={styles.pin}>
        <PinEntry
          label={t(managerOnly ? 'till.managerPin' : 'till.enterYourPin')}
          entry={{ pin, setPin: type, refusals }}
          onEnter={submit}
        />
        <p role="alert" className={styles.refusal}>
          {refusal && t(refusal)}
        </p>
      </div>
    </TillScreenFrame>
  );
}

interface WhoStepProps extends Pick<TillPinStepProps, 'title' | 'subtitle' | 'confirmLabel'> {
  /**
   * Names only the event this step sends, so a flow whose `send` takes more events fits as well.
   */
  send(event: { type: 'identified'; person: TillPerson }): void;
}

/** A flow's first question. Whoever does not answer leaves the flow. */
export function WhoStep({ send, ...texts }: WhoStepProps) {
  // Leads to the summary if a session is open, otherwise to the menu.
  const { toSummaryOrMenu } = useTillNavigation();
  return (
    <TillPinStep
      {...texts}
      wayOut={<CancelButton onPress={toSummaryOrMenu} />}
      onPerson={(person) => send({ type: 'identified', person })}
    />
  );
}

interface ApprovalStepProps extends Pick<TillPinStepProps, 'title' | 'subtitle'> {
  /**
   * `back` is an event and not a navigation: the flow chooses which step comes before.
   */
  send(event: { type: 'approved'; manager: TillPerson } | { type: 'back' }): void;
}

/** Asks for a manager. Without one, the flow goes a step back. */
export function ApprovalStep({ send, ...texts }: ApprovalStepProps) {
  return (
    <TillPinStep
      {...texts}
      managerOnly
      wayOut={<BackButton onPress={() => send({ type: 'back' })} />}
      onPerson={(manager) => send({ type: 'approved', manager })}
    />
  );
}
