import { deviceInfo } from './desktop';

const GIB = 2 ** 30;
const totalMemory = deviceInfo.getTotalMemorySync();

/** A machine of 3 GiB or less goes without animations and long lists. Unknown memory counts as enough. */
export const IS_LOW_MEMORY_DEVICE = totalMemory > 0 && Math.round(totalMemory / GIB) <= 3;
