/*
 * Edits a phone number as a country and a text that travel together in one entry. The parent owns
 * that entry: each change sends up a whole new one, with the other half copied over. The phone
 * library may not be there yet, and until it is, the field still takes raw text.
 */
import { type Ref, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { DropdownSelect, TextField } from '@/components/fields';
import { usePhoneLibrary } from '@/members/hooks/usePhoneLibrary';
import { countryOptions, editPhoneText, type PhoneEntry } from '@/members/rules/phone';
import styles from './forms.module.css';

interface PhoneFieldProps {
  entry: PhoneEntry;
  onChange(entry: PhoneEntry): void;
  error?: string;
  ref?: Ref<HTMLInputElement>;
}

export function PhoneField({ entry, onChange, error, ref }: PhoneFieldProps) {
  const { t } = useTranslation();
  const library = usePhoneLibrary();
  // An empty `lang` attribute falls back to English.
  const locale = document.documentElement.lang || 'en';
  // Without the library the list is empty; it is rebuilt when the library arrives or a render sees
  // another language.
  const countries = useMemo(() => (library ? countryOptions(library, locale) : []), [library, locale]);
  return (
    <div className={styles.phone}>
      <DropdownSelect
        label={t('membershipSettings.selectCountry')}
        placeholder=""
        options={countries}
        value={entry.country}
        wrapsOptions
        onValueChange={(country) => onChange({ ...entry, country })}
      />
      <TextField
        ref={ref}
        type="tel"
        label={t('membershipSettings.phone')}
        placeholder={t('membershipSettings.enterPhone')}
        value={entry.text}
        error={error}
        onChangeText={(text) => onChange({ ...entry, text: library ? editPhoneText(library, entry, text) : text })}
      />
    </div>
  );
}
