import { useMemo } from 'react';
import { useMoneySettings } from '@/core/money/useMoneySettings';
import { summaryOrZero } from '../operations/priceSummaryUpdater';
import type { CalculatedSummary, PriceSummaryPayload } from '../rules/priceSummary';

/** The summary of any lines in the company's currency. That of the open bill is in the store already. */
export function useCalculationPricing(payload: PriceSummaryPayload): CalculatedSummary {
  const money = useMoneySettings();
  return useMemo(() => summaryOrZero(payload, money), [payload, money]);
}
