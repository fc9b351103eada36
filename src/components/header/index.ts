export { AppHeader } from './AppHeader';
export { ScreenHeader } from './ScreenHeader';
