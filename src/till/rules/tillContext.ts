import type { TillSettingsV2 } from '@/core/database';
import { parseJson } from '@/core/json';
import type { RootState } from '@/core/store';
import { parseTillSettings, type TillSettings } from './tillSettings';

/** Which till this terminal works on, and for whom. */
export interface TillContext {
  companySchema: string;
  ownedUserId: string;
  outletId: string;
  outletName: string;
  posId: string;
  posTitle: string;
  operatorName: string;
  settings: TillSettings;
  enabled: boolean;
}

type TillFacts = Omit<TillContext, 'settings' | 'enabled'>;

export function tillFactsOf({ outletAuth, generalSetting, userAuth }: RootState): TillFacts {
  return {
    companySchema: outletAuth.companySchema,
    ownedUserId: outletAuth.userId.trim(),
    outletId: generalSetting.selectedOutlet_id,
    outletName: generalSetting.selectedOutlet_name,
    posId: generalSetting.isSelected_POSID,
    posTitle: generalSetting.isSelected_POSTitle || generalSetting.isSelected_POSID,
    operatorName: userAuth.userName,
  };
}

/** `stored` is the outlet's record; one left by another company does not count. */
export function toTillContext(
  facts: TillFacts,
  stored: Pick<TillSettingsV2, 'companySchema' | 'settings'> | undefined,
): TillContext {
  const settings = parseTillSettings(stored?.companySchema === facts.companySchema ? parseJson(stored.settings) : null);
  return { ...facts, settings, enabled: settings.enabled && facts.outletId !== '' && facts.companySchema !== '' };
}

/** Who does something at the till. The generic cashier has no id. */
export interface TillPerson {
  id?: string;
  name: string;
}
