import { useMemo } from 'react';
import { summaryOrZero } from '../operations/priceSummaryUpdater';
import type { CalculatedSummary, PriceSummaryPayload } from '../rules/priceSummary';

/** The summary of any lines. That of the open bill is in the store already. */
export function useCalculationPricing(payload: PriceSummaryPayload): CalculatedSummary {
  return useMemo(() => summaryOrZero(payload), [payload]);
}
