export { APP_ICON_NAMES, AppIcon, type AppIconProps, type IconName } from './AppIcon';
export { ArrayIcon, type IconElements } from './ArrayIcon';
export * from './animatedIcons';
export { REPORTS_ICON, TILL_ICON, TRANSACTIONS_ICON } from './tabIcons';
