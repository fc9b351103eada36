/*
 * Runs judgePromoCode over a table of codes that each differ from one usable code in a field or
 * more, and compares the discount, or the way the code is turned down, with the expected outcome.
 */
import { expect, it } from 'vitest';
import type { PromoCodeV2 } from '@/core/database';
import { judgePromoCode } from './billDiscounts';

const NOW = new Date('2026-03-10T12:00:00Z');
/**
 * One millisecond on either side of NOW, the smallest step a Date can take, so the rows pin down
 * the exact ends of the period.
 */
const justAfter = new Date(NOW.getTime() + 1);
const justBefore = new Date(NOW.getTime() - 1);

/**
 * Both a percentage and an amount are filled in, so a result shows which one discount_type picked.
 */
const CODE: PromoCodeV2 = {
  ...{ id: '1', title: 'Spring', description: '', promo_code: 'SPRING', time_used: 0 },
  ...{ discount_type: 'Percentage', discount_percentage: 0.1, discount_amount: 800 },
  ...{ is_discount_active: true, is_period_enabled: false, start_date: null, end_date: null },
};

it.each<[Partial<PromoCodeV2>, [number, number] | 'unusable' | 'unknown']>([
  [{ discount_percentage: 0.07 }, [2, 7]],
  [{ discount_percentage: 0.125 }, [2, 12.5]],
  [{ discount_percentage: 1 }, [2, 100]],
  [{ discount_percentage: 15 }, 'unusable'],
  [{ discount_type: null }, [1, 800]],
  [{ discount_type: 'Amount', discount_amount: -800 }, 'unusable'],
  [{ end_date: justBefore }, [2, 10]],
  [{ is_period_enabled: true, start_date: NOW, end_date: NOW }, [2, 10]],
  [{ is_period_enabled: true, end_date: justBefore }, 'unusable'],
  [{ is_period_enabled: true, start_date: justAfter }, 'unusable'],
  [{ is_discount_active: false }, 'unknown'],
  [{ promo_code: 'Spring' }, 'unknown'],
])('a promo code with %j gives %j', (fields, expected) => {
  const result = judgePromoCode([{ ...CODE, ...fields }], 'SPRING', NOW);
  // An invalid result leaves false here, which the next line reads as 'unusable'.
  const discount = result?.isValid && [result.discount.billDiscFeat, result.discount.billDiscParam];
  expect(result ? discount || 'unusable' : 'unknown').toEqual(expected);
});
