export { useLongPress } from './useLongPress';
