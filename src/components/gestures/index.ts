export { pressOnContact } from './pressOnContact';
export { swallowRelease } from './swallowRelease';
export { swallowSecondTap } from './swallowSecondTap';
export { useLongPress } from './useLongPress';
export { useSteadyPress } from './useSteadyPress';
