/*
 * Makes till formats from a translate function and the selling currency, one in the screen's
 * language and one in that of printed paper; each stays the same object until its function or
 * currency changes.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppSelector } from '@/core/store';
import { usePaperTexts } from '@/printing/hooks/usePaperTexts';
import type { Translate } from '@/resources/texts';
import { sellingCurrency } from '@/sales/operations/bills';
import { createTillFormat, type TillFormat } from '../rules/tillFormat';

function useFormatIn(t: Translate): TillFormat {
  const currency = useAppSelector(sellingCurrency);
  return useMemo(() => createTillFormat(t, currency), [t, currency]);
}

export const useTillFormat = () => useFormatIn(useTranslation().t);

export const useTillPaperFormat = () => useFormatIn(usePaperTexts().paperT);
