export { HeaderClock } from './HeaderClock';
export { ScreenHeader } from './ScreenHeader';
export { SearchBar } from './SearchBar';
