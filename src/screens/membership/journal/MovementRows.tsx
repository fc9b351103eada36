/*
 * Turns an entry's credit and point movements into signed rows. One table drives it: a filter
 * picks the movements that apply, and the component words each as money or points. The filter is
 * exported so that a caller can tell beforehand whether there will be rows.
 */
import { useTranslation } from 'react-i18next';
import { AmountRow } from '@/components/amounts';
import type { MembershipTransaction } from '@/core/database';
import { formatMoney } from '@/core/money';

/**
 * The order here is the order on screen. The sign comes from the field, and in turn decides the
 * row's tone.
 */
const MOVEMENTS = [
  { field: 'creditEarned', label: 'transaction.creditsEarned', sign: '+', isPoints: false },
  { field: 'creditSpent', label: 'transaction.creditsUsed', sign: '-', isPoints: false },
  { field: 'pointsEarned', label: 'transaction.pointsEarned', sign: '+', isPoints: true },
  { field: 'pointsSpent', label: 'transaction.pointsRedeemed', sign: '-', isPoints: true },
] as const;

/**
 * A movement of zero or null counts as none.
 */
export const movementsOf = (entry: MembershipTransaction, showsPoints: boolean) =>
  MOVEMENTS.filter(({ field, isPoints }) => entry[field] && (showsPoints || !isPoints));

/** What an entry gave and took. */
export function MovementRows({ entry, showsPoints }: { entry: MembershipTransaction; showsPoints: boolean }) {
  const { t } = useTranslation();
  return movementsOf(entry, showsPoints).map(({ field, label, sign, isPoints }) => {
    const amount = entry[field] ?? 0;
    // The sign is put in front of the finished text: 40 in `pointsSpent` reads as -40 with the
    // points unit, in the error tone.
    const text = isPoints ? `${amount} ${t('transaction.points')}` : formatMoney(amount, entry.currency);
    return <AmountRow key={field} label={t(label)} amount={sign + text} tone={sign === '+' ? 'info' : 'error'} />;
  });
}
