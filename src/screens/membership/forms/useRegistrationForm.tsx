/*
 * Holds the state, checks and submission of a new member's form and hands back ready-made fields
 * for a host to place in its own frame. Each edit goes through one change function that also
 * clears that field's error. Submitting reads the phone, shows the name and phone errors together,
 * and creates the member once both pass. The host learns of success through its callback; a
 * failure is shown as a notice and the input stays.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { TextField } from '@/components/fields';
import { DateInput } from '@/components/fields/DateInput';
import { swallowSecondTap } from '@/components/gestures';
import { getMoneyPrecision, toUnitString } from '@/core/money';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { useMemberOperations } from '@/members/hooks/useMembers';
import { usePhoneLibrary } from '@/members/hooks/usePhoneLibrary';
import { findMembersByPhone } from '@/members/operations/memberRecords';
import type { RegistrationDesk } from '@/members/operations/registration';
import { editCreditText, readCreditText } from '@/members/rules/credit';
import { birthDateOf } from '@/members/rules/dates';
import { EMPTY_PHONE, readPhone } from '@/members/rules/phone';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import styles from './forms.module.css';
import { PhoneField } from './PhoneField';

/**
 * The keys also name the possible errors. Credit is kept as text while it is edited and becomes an
 * amount on submit.
 */
const EMPTY = { name: '', phone: EMPTY_PHONE, email: '', dob: '', credit: '0' };

/** The fields of a new member, for the checkout's dialog and for the screen. */
export function useRegistrationForm(desk: RegistrationDesk, onRegistered: () => void) {
  const { t } = useTranslation();
  const { db, now } = useTerminal();
  const { createMember } = useMemberOperations();
  const library = usePhoneLibrary();
  const firstField = useRef<HTMLInputElement>(null);
  const [form, setForm] = useState(EMPTY);
  const [errors, setErrors] = useState<Partial<Record<keyof typeof EMPTY, string>>>({});
  // Used both while credit is typed and when it is read, so the two agree on the number of
  // decimals.
  const precision = getMoneyPrecision();

  // Ties the value's type to the field's name, so a phone entry can't land in a text field. Both
  // updates build on the previous state and leave the other fields and their errors alone.
  function change<Name extends keyof typeof EMPTY>(name: Name, value: (typeof EMPTY)[Name]) {
    setForm((before) => ({ ...before, [name]: value }));
    setErrors((before) => ({ ...before, [name]: undefined }));
  }

  // The order matters: a missing phone is reported before an invalid one, and the database is
  // searched for duplicates only with a valid number. Undefined means the phone can be used.
  function phoneErrorOf({ phone, isValid }: ReturnType<typeof readPhone>) {
    if (!phone) return t('membershipSettings.phoneRequired');
    if (!isValid) return t('membershipSettings.invalidPhone');
    return findMembersByPhone(db, phone).length > 0 ? t('membershipSettings.phoneExists') : undefined;
  }

  function submit() {
    // Without the library the phone can't be read, so nothing happens; `isLoading` tells the host
    // about the same state.
    if (!library) return;
    const read = readPhone(library, form.phone);
    // Both checks run before either can stop the submit, so staff see both messages at once. A
    // name of spaces alone counts as missing, and an empty string stands for no error.
    const found = { name: form.name.trim() ? '' : t('membershipSettings.nameRequired'), phone: phoneErrorOf(read) };
    setErrors(found);
    if (found.name || found.phone) return;
    // Reading the credit and the birth date is inside the block too, so a throw from either is
    // worded like a refusal by `createMember`.
    try {
      const initialCredit = readCreditText(form.credit, precision);
      // The spread comes first so that the read phone and the converted birth date replace the
      // form's raw values.
      createMember({ ...form, phone: read.phone, dob: birthDateOf(form.dob), initialCredit }, desk);
    } catch (error) {
      return showNotice({
        title: t('member.registrationFailed'),
        description: wordRefusal(error, t),
        alertType: 'error',
      });
    }
    swallowSecondTap();
    onRegistered();
  }

  // Changes the placeholders of name and email; the checks are the same for both desks.
  const isAtCheckout = desk === 'checkout';
  const fields = (
    <div className={styles.form}>
      <TextField
        ref={firstField}
        label={t('membershipSettings.name')}
        placeholder={t(isAtCheckout ? 'member.enterName' : 'membershipSettings.enterName')}
        value={form.name}
        error={errors.name}
        onChangeText={(text) => change('name', text)}
      />
      <PhoneField entry={form.phone} error={errors.phone} onChange={(entry) => change('phone', entry)} />
      <TextField
        inputMode="email"
        label={t('membershipSettings.email')}
        placeholder={t(isAtCheckout ? 'member.enterEmail' : 'membershipSettings.enterEmail')}
        value={form.email}
        onChangeText={(text) => change('email', text)}
      />
      <div className={styles.pair}>
        <DateInput
          label={t('membershipSettings.dateOfBirth')}
          value={form.dob}
          maximumDate={now()}
          onChange={(day) => change('dob', day)}
        />
        <TextField
          inputMode="decimal"
          label={t('membershipSettings.initialCredit')}
          placeholder={toUnitString(0)}
          value={form.credit}
          onFocus={(event) => event.target.select()}
          onChangeText={(text) => change('credit', editCreditText(form.credit, text, precision))}
        />
      </div>
    </div>
  );
  return { fields, firstField, submit, isLoading: !library };
}
