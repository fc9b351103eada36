/*
 * Shows the dropdown and the text field in their various states: empty, filled, disabled, with an
 * error and with no options. The dropdowns are wrapped in a small component that owns its choice,
 * so each one can be changed without touching its neighbours. The text fields work the other way
 * round, as those for the user name share one state.
 */
import { useState } from 'react';
import { IconButton } from '@/components/buttons';
import { DropdownSelect, TextField } from '@/components/fields';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * The strings '1' to '12', not numbers, because the same values serve as option values and as the
 * dropdown's string state.
 */
const TERMINALS = Array.from({ length: 12 }, (_, index) => String(index + 1));

/**
 * Also used by StackedDialogs, where it puts a dropdown inside a modal.
 */
export function TerminalDropdown({
  label,
  disabled,
  initial = '',
}: {
  label: string;
  disabled?: boolean;
  initial?: string;
}) {
  const sample = useSampleText();
  // initial is read on the first render only; a later change of that prop would not move the
  // choice. The default '' matches none of the options, so nothing is chosen.
  const [value, setValue] = useState(initial);
  return (
    <DropdownSelect
      label={label}
      options={TERMINALS.map((number) => ({ label: `${number} ${sample('printingText.cashierOp')}`, value: number }))}
      value={value}
      onValueChange={setValue}
      placeholder={sample('displaySettings.pleaseSelect')}
      disabled={disabled}
    />
  );
}

export function Fields() {
  const sample = useSampleText();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  // Switches the input between the types text and password and swaps the icon with it. The typed
  // password lives in its own state and is kept.
  const [isRevealed, setRevealed] = useState(false);
  // Spread into three fields, so typing in the plain one also fills the one with the error. The
  // disabled field passes its own value after the spread and so keeps its fixed address. The const
  // assertion keeps icon as the literal 'Mail' instead of a plain string.
  const emailField = {
    label: sample('authBody.username'),
    icon: 'Mail',
    value: email,
    onChangeText: setEmail,
  } as const;
  return (
    <>
      <Specimen title="DropdownSelect" layout="grid">
        <TerminalDropdown label="Nothing chosen" />
        <TerminalDropdown label="Chosen" initial="2" />
        <TerminalDropdown label="Disabled" initial="2" disabled />
        <DropdownSelect
          label="No options"
          options={[]}
          value=""
          onValueChange={() => {}}
          placeholder={sample('displaySettings.pleaseSelect')}
        />
      </Specimen>
      <Specimen title="TextField" layout="grid">
        <TextField {...emailField} placeholder="owner@example.com" />
        <TextField
          label={sample('authBody.password')}
          icon="Lock"
          type={isRevealed ? 'text' : 'password'}
          value={password}
          onChangeText={setPassword}
          trailing={
            <IconButton icon={isRevealed ? 'EyeOff' : 'Eye'} label="Reveal" onClick={() => setRevealed(!isRevealed)} />
          }
        />
        <TextField {...emailField} error={sample('outletAuth.emailRequired')} />
        <TextField {...emailField} value="owner@example.com" disabled />
      </Specimen>
    </>
  );
}
