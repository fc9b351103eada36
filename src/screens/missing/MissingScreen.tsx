import { useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { AppHeader } from '@/components/header';
import { EmptyState } from '@/components/surfaces';

/** Holds the route of a screen that has not been built. Only a development build says which. */
export function MissingScreen() {
  const { t } = useTranslation();
  const { name } = useRoute();
  return (
    <EmptyState icon="PackageOpen" title={t('navigation.notAvailable')} description={import.meta.env.DEV && name} />
  );
}

export function MissingTab() {
  return (
    <>
      <AppHeader />
      <MissingScreen />
    </>
  );
}
