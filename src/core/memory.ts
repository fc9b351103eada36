import { deviceInfo } from './desktop';

const GIB = 2 ** 30;
const totalMemory = deviceInfo.getTotalMemorySync();
const wholeGib = Math.round(totalMemory / GIB);

/** A machine of 3 GiB or less goes without animations and long lists. Unknown memory counts as enough. */
export const IS_LOW_MEMORY_DEVICE = totalMemory > 0 && wholeGib <= 3;

export const CATEGORY_SWIPE_ENABLED = wholeGib >= 6;

/** The most items for which the menu offers "All". */
export const ALL_CATEGORY_ITEM_THRESHOLD = IS_LOW_MEMORY_DEVICE ? 10 : 50;
