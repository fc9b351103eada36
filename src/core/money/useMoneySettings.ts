import { useSyncExternalStore } from 'react';
import { getMoneySettings, onMoneySettingsChange } from './companyMoney';

/** Renders again when currency or locale change. A component that translates does so without it. */
export const useMoneySettings = () => useSyncExternalStore(onMoneySettingsChange, getMoneySettings);
