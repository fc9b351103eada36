export { swallowRelease } from './swallowRelease';
export { useLongPress } from './useLongPress';
