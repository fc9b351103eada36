import { useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { AppHeader } from '@/components/header';
import { EmptyPage } from '@/components/menu';
import { AppIcon } from '@/resources/icons';

/** Holds the route of a screen that has not been built. Only a development build says which. */
export function MissingScreen() {
  const { t } = useTranslation();
  const { name } = useRoute();
  return (
    <EmptyPage icon={<AppIcon icon="PackageOpen" size={72} strokeWidth={1.25} />}>
      <p>{t('navigation.notAvailable')}</p>
      {import.meta.env.DEV && <code>{name}</code>}
    </EmptyPage>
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
