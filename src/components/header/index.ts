export { AppHeader } from './AppHeader';
export { HeaderClock } from './HeaderClock';
export { OpenOrdersPill } from './OpenOrdersPill';
export { ScreenHeader } from './ScreenHeader';
export { SearchBar } from './SearchBar';
