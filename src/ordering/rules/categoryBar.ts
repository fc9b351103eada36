import type { CategoryV2 } from '@/core/database';
import { clamp } from '@/core/numbers';

export type CategoryEntry = Pick<CategoryV2, 'id' | 'categoryNo' | 'titleName'>;

export const ALL_CATEGORY_ID = '8b059f57-8aa7-42fa-bd03-144f22e6de06';

/** The bar's entries: "All" stands in front when it is offered. */
export function categoryEntries(visible: readonly CategoryEntry[], offersAll: boolean, allText: string) {
  return offersAll ? [{ id: ALL_CATEGORY_ID, categoryNo: 0, titleName: allText }, ...visible] : visible;
}

const SWIPE_PREVIEW_DISTANCE = 100;
const RESISTANCE = 0.18;

/** The entry that a sideways travel heads for: the next one to the left, the previous one to the right. */
export function swipeTarget(entries: readonly CategoryEntry[], selectedId: string, travel: number) {
  const index = entries.findIndex(({ id }) => id === selectedId);
  return entries[Math.max(0, index) + (travel < 0 ? 1 : -1)];
}

/** How far the list follows the finger. At either end of the bar it resists. */
export function swipeOffset(travel: number, hasTarget: boolean): number {
  return hasTarget ? clamp(travel, -SWIPE_PREVIEW_DISTANCE, SWIPE_PREVIEW_DISTANCE) : travel * RESISTANCE;
}

export function isSwipeLongEnough(travel: number, windowWidth: number): boolean {
  return Math.abs(travel) > Math.max(72, Math.round(windowWidth / 100));
}
