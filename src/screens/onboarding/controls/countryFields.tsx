/*
 * Two form fields built around `CountryPickerSheet`: a phone number with its dial code, and a
 * store's country with its currency. Each keeps just the open state of its sheet; the chosen code
 * and the typed number live with the caller. The sheet reports a pick through `onSelect` and then
 * closes itself through `onClose`.
 */
import { useState } from 'react';
import { classNames } from '@/components/classNames';
import fields from '@/components/fields/fields.module.css';
import { AppIcon } from '@/resources/icons';
import { countryOrDefault, findCountry } from '@/session/rules/countries';
import { CountryPickerSheet, Flag } from './CountryPickerSheet';
import { CaptionedField, PickerField } from './choiceFields';
import styles from './controls.module.css';

interface PhoneNumberFieldProps {
  label: string;
  placeholder: string;
  countryCode: string;
  onCountryChange(code: string): void;
  /**
   * Held apart from the country: the text is passed on as typed, without the dial code, and
   * changing the country leaves it as it is.
   */
  number: string;
  onNumberChange(number: string): void;
}

export function PhoneNumberField(props: PhoneNumberFieldProps) {
  const { label, placeholder, countryCode, onCountryChange, number, onNumberChange } = props;
  const [isOpen, setOpen] = useState(false);
  // An unknown code falls back to a default country, so the button has a flag and dial code to
  // show. The sheet marks that same country, but `onCountryChange` isn't called until the user
  // picks one.
  const { code, name, dial } = countryOrDefault(countryCode);
  // The dial button needs its own label, because the flag is hidden from screen readers and a dial
  // code alone doesn't name the country.
  return (
    <CaptionedField label={label}>
      <div className={classNames(fields.textBox, styles.phone)}>
        <button type="button" aria-haspopup="dialog" aria-label={`${name} ${dial}`} onClick={() => setOpen(true)}>
          <Flag code={code} />
          {dial}
          <AppIcon icon="ChevronDown" className={fields.chevron} />
        </button>
        <input
          type="tel"
          aria-label={label}
          placeholder={placeholder}
          autoComplete="off"
          className={fields.input}
          value={number}
          onChange={(event) => onNumberChange(event.target.value)}
        />
      </div>
      <CountryPickerSheet
        title={label}
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        onSelect={onCountryChange}
        selectedCode={code}
        trailing={(country) => country.dial}
      />
    </CaptionedField>
  );
}

interface CountryCurrencyFieldProps {
  label: string;
  /** A country's code. */
  value: string;
  /**
   * One code stands for both parts of the field: name and currency are looked up from it and can't
   * be chosen separately.
   */
  onChange(code: string): void;
}

export function CountryCurrencyField({ label, value, onChange }: CountryCurrencyFieldProps) {
  const [isOpen, setOpen] = useState(false);
  // No default here, unlike the phone field: a code that isn't found leaves the field without flag
  // and text.
  const country = findCountry(value);
  return (
    <>
      <PickerField label={label} onOpen={() => setOpen(true)}>
        {country && <Flag code={country.code} />}
        <span className={fields.line}>{country && `${country.name} · ${country.currency}`}</span>
      </PickerField>
      <CountryPickerSheet
        title={label}
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        onSelect={onChange}
        selectedCode={value}
        trailing={({ currency }) => currency}
      />
    </>
  );
}
