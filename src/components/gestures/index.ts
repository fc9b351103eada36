export { swallowRelease } from './swallowRelease';
export { swallowSecondTap } from './swallowSecondTap';
export { useLongPress } from './useLongPress';
