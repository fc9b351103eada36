export { InfoRow, SettingButtonRow, SettingLinkRow, SettingRow, SettingSelectRow, SettingSwitchRow } from './rows';
