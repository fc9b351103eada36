/*
 * Shared pieces for the settings forms of the kitchen display. None of them keeps state: the value
 * comes in as a prop and a choice goes out through `onChange`, so the caller must pass the new
 * value back before it shows.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ChipGroup } from '@/components/choices';
import { StatusDot } from '@/components/indicators';
import { toggled } from '@/core/lists';
import type { KdsRole } from '@/core/store';
import { KDS_ROLES } from '@/kds/rules/bodies';
import styles from './forms.module.css';

export function Setting({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  return (
    <div className={styles.setting}>
      <h4>{title}</h4>
      {children}
      {hint && <p className={styles.hint}>{hint}</p>}
    </div>
  );
}

/**
 * The hint belongs to the role now chosen and changes along with it.
 */
export function RoleChoice({ role, onChange }: { role: KdsRole; onChange(role: KdsRole): void }) {
  const { t } = useTranslation();
  // The label's key is built from the role, so a new entry in `KDS_ROLES` needs its own name and
  // hint texts.
  const options = KDS_ROLES.map((value) => ({ value, label: t(`kds.role.${value}`) }));
  return (
    <Setting title={t('kds.station.role')} hint={t(`kds.role.${role}Hint`)}>
      <ChipGroup label={t('kds.station.role')} options={options} value={role} onPress={onChange} />
    </Setting>
  );
}

interface StationChipsProps {
  kitchenIds: readonly string[];
  /**
   * Joined after `kitchenIds` with duplicates removed: kitchens a and b with b and c chosen offer
   * a, b, c.
   */
  chosen: readonly string[];
  /**
   * Receives the whole new selection, not just the id that was pressed.
   */
  onChange(chosen: string[]): void;
}

/** A chosen id that no longer exists is offered too, or it could never be taken off. */
export function StationChips({ kitchenIds, chosen, onChange }: StationChipsProps) {
  const { t } = useTranslation();
  return (
    <ChipGroup
      label={t('kds.settings.shows')}
      options={[...new Set([...kitchenIds, ...chosen])].map((id) => ({ value: id, label: id }))}
      value={chosen}
      onPress={(id) => onChange(toggled(chosen, id))}
    />
  );
}

/**
 * The dot shows its state by colour alone, so `children` should put it into words.
 */
export function StatusLine({ color, children }: { color: string; children: ReactNode }) {
  return (
    <p className={styles.statusLine}>
      <StatusDot color={color} />
      <span>{children}</span>
    </p>
  );
}
