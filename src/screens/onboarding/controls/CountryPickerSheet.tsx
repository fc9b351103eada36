/*
 * Lets the user search for a country and pick it from a bottom sheet, and hands its code to the
 * caller. The typed query filters the countries, these become list entries, and `usePickList` adds
 * the highlight and keyboard handling that the search box and the list share. A pick by click or
 * by Enter takes the same path: report the code, then close.
 */
import { type RefObject, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BottomSheet } from '@/components/dialogs';
import fields from '@/components/fields/fields.module.css';
import { EmptyState } from '@/components/surfaces';
import { AppIcon } from '@/resources/icons';
import { countryCodeToFlagEmoji, searchCountries } from '@/session/rules/countries';
import type { Country } from '@/session/rules/countryTable';
import styles from './controls.module.css';
import { PickList, usePickList } from './PickList';

/**
 * Hidden from screen readers, because the fields and rows that use it give the country's name in
 * words.
 */
export function Flag({ code }: { code: string }) {
  return (
    <span aria-hidden className={styles.flag}>
      {countryCodeToFlagEmoji(code)}
    </span>
  );
}

interface CountryPickerSheetProps {
  title: string;
  isOpen: boolean;
  onClose(): void;
  onSelect(code: string): void;
  selectedCode: string;
  /**
   * Text at the end of a row. The caller chooses it, for example a dial code for a phone number or
   * a currency for a store.
   */
  trailing(country: Country): string;
}

/** Lives only while the sheet is open, and its query with it. */
function CountrySearch(props: CountryPickerSheetProps & { inputRef: RefObject<HTMLInputElement | null> }) {
  const { title, onClose, onSelect, selectedCode, trailing, inputRef } = props;
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  // Rebuilt from the query on each render. The country code becomes the entry's `value`, which is
  // its React key, part of its element id and what a pick reports.
  const entries = searchCountries(query).map((country) => ({
    value: country.code,
    label: country.name,
    leading: <Flag code={country.code} />,
    trailing: trailing(country),
  }));
  const list = usePickList(entries, selectedCode, (code) => {
    onSelect(code);
    onClose();
  });

  function search(text: string) {
    setQuery(text);
    // Enter then takes the first match.
    list.pointAt('');
  }

  // Focus stays in the input while the highlight moves through the list, so the key handler and
  // `aria-activedescendant` from `list.keys` belong on the input and `PickList` gets no
  // `focusRef`.
  return (
    <>
      <label className={fields.textBox}>
        <AppIcon icon="Search" size={20} strokeWidth={2} />
        <input
          {...list.keys}
          ref={inputRef}
          role="combobox"
          aria-expanded
          aria-controls={list.id}
          aria-label={t('onboarding.fields.searchCountry')}
          placeholder={t('onboarding.fields.searchCountry')}
          autoComplete="off"
          spellCheck={false}
          className={fields.input}
          value={query}
          onChange={(event) => search(event.target.value)}
        />
      </label>
      {entries.length > 0 ? (
        <PickList label={title} list={list} />
      ) : (
        <EmptyState icon="Globe" title={t('onboarding.fields.noCountryFound')} />
      )}
    </>
  );
}

export function CountryPickerSheet(props: CountryPickerSheetProps) {
  // Created out here because the sheet needs it for `initialFocus`, while the input it points to
  // is rendered further down by `CountrySearch`.
  const input = useRef<HTMLInputElement>(null);
  const { title, isOpen, onClose } = props;
  return (
    <BottomSheet isOpen={isOpen} onClose={onClose} title={title} initialFocus={input} className={styles.sheet}>
      <CountrySearch {...props} inputRef={input} />
    </BottomSheet>
  );
}
