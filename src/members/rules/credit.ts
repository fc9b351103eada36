import type { CreditBonusTier } from '@/core/store';

/** In currency units. A larger top-up is asked about first. */
const UNASKED_TOP_UP = 50;

export const needsConfirmation = (paid: number, precision: number) => paid > UNASKED_TOP_UP * 10 ** precision;

export const byThreshold = (tiers: readonly CreditBonusTier[]) => tiers.toSorted((a, b) => a.threshold - b.threshold);

/** In minor units, from the highest tier that is reached; of equal ones, from the first. */
export function bonusFor(paid: number, tiers: readonly CreditBonusTier[], precision: number): number {
  const unit = 10 ** precision;
  const reached = tiers.filter(({ threshold }) => threshold * unit <= paid);
  const [best] = reached.toSorted((a, b) => b.threshold - a.threshold);
  return Math.round((best?.bonus ?? 0) * unit);
}

/** The text of a credit field after an edit. An edit that would make it no amount of the currency is not taken. */
export function editCreditText(before: string, edited: string, precision: number): string {
  const text = edited.replace(/[^\d.]/g, '');
  const decimals = precision > 0 ? `(\\.\\d{0,${precision}})?` : '';
  return new RegExp(`^\\d{0,9}${decimals}$`).test(text) ? text : before;
}

/** In minor units. */
export function readCreditText(text: string, precision: number): number {
  const [whole = '', decimals = ''] = text.split('.');
  return Number(whole + decimals.padEnd(precision, '0'));
}
