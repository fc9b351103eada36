/*
 * Wraps the fields from useRegistrationForm in a settings page, with the submit button in the
 * footer, outside the form. The hook owns the fields, the submission and the loading flag, and
 * receives a callback that leaves the page.
 */
import { useNavigation } from '@react-navigation/core';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { PrimaryButton } from '@/components/buttons';
import { SettingsPage } from '@/components/settings';
import { Card } from '@/components/surfaces';
import { useRegistrationForm } from './forms/useRegistrationForm';

export function MemberRegistration() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  // The shared id lets the footer button submit a form that it is not nested in; without it the
  // button would do nothing.
  const formId = useId();
  const { fields, submit, isLoading } = useRegistrationForm('office', () => navigation.goBack());
  const register = (
    <PrimaryButton buttonText={t('membershipSettings.registerMemberButton')} form={formId} busy={isLoading} />
  );
  return (
    <SettingsPage hasBackButton title={t('membershipSettings.registerMember')} footer={register}>
      <Card title={t('membershipSettings.memberDetails')}>
        <form
          id={formId}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            submit();
          }}
        >
          {fields}
        </form>
      </Card>
    </SettingsPage>
  );
}
