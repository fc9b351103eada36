import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import type { Balance } from './balance';

/** A change of credit, points and stored items, whole: "$100.00, 100 pts, 2 × Wine". */
export function wordBalance({ credit, points, items }: Balance, t: Translate): string {
  const parts = [
    credit !== 0 && formatMoney(credit),
    points !== 0 && `${points} ${t('transaction.points')}`,
    ...items.map(({ itemName, qty }) => `${qty} × ${itemName}`),
  ];
  return parts.filter(Boolean).join(', ');
}
