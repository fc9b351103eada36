export { InfoRow, SettingButtonRow, SettingLinkRow, SettingSwitchRow } from './rows';
