import type { TransItemV2 } from '@/core/database';
import { groupBy } from '@/core/lists';
import { sumBy } from '@/core/numbers';
import type { Translate } from '@/resources/texts';
import { wordLines } from '@/sales/rules/wordLines';

/** What a damaged database has not given back. */
export interface Losses {
  /** The receipts of paid bills that came without some of their dishes. */
  incomplete: readonly string[];
  /** Dishes that came without their bill. */
  lostDishes: readonly TransItemV2[];
}

/** For staff. "" when nothing is known to be lost. */
export function wordLosses({ incomplete, lostDishes }: Losses, t: Translate): string {
  const dishes = [...groupBy(lostDishes, ({ titleName }) => titleName)];
  const items = wordLines(dishes.map(([titleName, lines]) => ({ titleName, qty: sumBy(lines, ({ qty }) => qty) })));
  const receipts = incomplete.join(', ');
  const losses = [items && t('failure.billsLost', { items }), receipts && t('failure.dishesLost', { receipts })];
  return losses.filter(Boolean).join('\n');
}
