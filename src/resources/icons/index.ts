export { APP_ICON_NAMES, AppIcon, type IconName } from './AppIcon';
export { ArrayIcon } from './ArrayIcon';
export * from './animatedIcons';
export { REPORTS_ICON, TILL_ICON, TRANSACTIONS_ICON } from './tabIcons';
