export { MasterDetail, MenuHeading } from './MasterDetail';
export { MenuCard, type MenuEntry } from './MenuCard';
