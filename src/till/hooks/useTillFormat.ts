import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppSelector } from '@/core/store';
import { createTillFormat, type TillFormat } from '../rules/tillFormat';

export function useTillFormat(): TillFormat {
  const { t } = useTranslation();
  const currency = useAppSelector(
    (state) => state.generalSetting.currency || state.displaySettings.currency_name || 'MYR',
  );
  return useMemo(() => createTillFormat(t, currency), [t, currency]);
}
