import { APP_INFO } from './appInfo';
import { reloadPage } from './lifecycle';

const NONE = '-';

/** A desktop is updated by installing, never over the air. This is what the About page says of that. */
export const desktopOtaUpdates = {
  checkForUpdate: async () => null,
  updateBundle: async () => false,
  reload: reloadPage,
  getAppVersion: () => APP_INFO.version,
  getBundleId: () => NONE,
  getMinBundleId: () => NONE,
  getBundleHash: () => NONE,
  getChannel: () => 'desktop',
  addListener: () => () => {},
};

/** A dash in place of a value that is empty or cannot be read. */
export function orDash<Value>(getter: () => Value): NonNullable<Value> | typeof NONE {
  try {
    return getter() || NONE;
  } catch {
    return NONE;
  }
}
