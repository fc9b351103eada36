import { useMemo, useSyncExternalStore } from 'react';
import { getMoneySettings, onMoneySettingsChange } from '@/core/money';
import { summaryOrZero } from '../operations/priceSummaryUpdater';
import type { CalculatedSummary, PriceSummaryPayload } from '../rules/priceSummary';

/** The summary of any lines in the company's currency. That of the open bill is in the store already. */
export function useCalculationPricing(payload: PriceSummaryPayload): CalculatedSummary {
  const money = useSyncExternalStore(onMoneySettingsChange, getMoneySettings);
  return useMemo(() => summaryOrZero(payload, money), [payload, money]);
}
