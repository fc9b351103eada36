import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SettingSwitchRow } from '@/components/rows';
import { useQuery } from '@/core/database';
import { roleOptions, withRole } from '@/printing/rules/printerForm';
import { isCounterRole, wordRole } from '@/printing/rules/printerRoles';
import type { IconName } from '@/resources/icons';

export const roleIcon = (role: string): IconName => (isCounterRole(role) ? 'Store' : 'CookingPot');

interface RoleSwitchesProps {
  /** Offered before the shop's kitchen-printer ids. */
  fixed: readonly string[];
  roles: readonly string[];
  onChange: (roles: string[]) => void;
}

export function RoleSwitches({ fixed, roles, onChange }: RoleSwitchesProps) {
  const { t } = useTranslation();
  const assignments = useQuery((db) => db.query('KpAssignV2').select(['kpId']));
  // A role that the shop no longer has keeps its row when it is switched off, so that this can be undone.
  const [heldAtFirst] = useState(roles);
  return roleOptions(fixed, assignments, [...heldAtFirst, ...roles]).map((role) => (
    <SettingSwitchRow
      key={role}
      faIcon={roleIcon(role)}
      title={wordRole(role, t)}
      isSwitchOn={roles.includes(role)}
      onToggle={(isOn) => onChange(withRole(roles, role, isOn))}
    />
  ));
}
