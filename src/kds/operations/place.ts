import type { DatabaseReader } from '@/core/database';
import { companyOf } from '@/core/database';
import { APP_INFO } from '@/core/desktop';
import type { RootState } from '@/core/store';
import type { KdsPosIdentity } from '../rules/protocol';

/** Which device this is, and where. */
export interface KdsPlace {
  companyId: string;
  outletId: string;
  deviceId: string;
}

export function kdsPlaceOf({ outletAuth, generalSetting, kds }: RootState): KdsPlace {
  const outletId = generalSetting.selectedOutlet_id || outletAuth.outletId;
  return { companyId: outletAuth.companyId, outletId, deviceId: kds.deviceId };
}

export function posIdentityOf({ generalSetting, kds }: RootState): KdsPosIdentity {
  const posName = generalSetting.isSelected_POSTitle || generalSetting.isSelected_POSID || 'POS';
  return { posDeviceId: kds.deviceId, posName, appVersion: APP_INFO.version };
}

/** The company's kitchen display switch; there is no row until the company is known. */
export const companySwitch = (db: DatabaseReader) => companyOf(db).select(['is_enabled_kds']);
