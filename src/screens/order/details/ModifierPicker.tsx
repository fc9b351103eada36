/*
 * Shows the modifiers that may go with one item as check rows, or a short notice when there are
 * none. The item's links and the whole modifier table are queried apart and joined by
 * offeredModifiers. The choice is not kept here: a toggle computes a new array from selectedItems
 * and passes it to onSelectionChange, so a tick changes once the parent hands the new array back.
 */
import { useTranslation } from 'react-i18next';
import { CheckRow } from '@/components/choices';
import { Badge } from '@/components/indicators';
import { useQuery } from '@/core/database';
import { formatMoney } from '@/core/money';
import {
  type ChosenModifier,
  isChosen,
  modifierLabel,
  offeredModifiers,
  toggleModifier,
} from '@/ordering/rules/modifierChoices';
import { AppIcon } from '@/resources/icons';
import styles from './details.module.css';

interface ModifierPickerProps {
  itemId: string;
  selectedItems: readonly ChosenModifier[];
  onSelectionChange: (chosen: ChosenModifier[]) => void;
  disabled?: boolean;
}

export function ModifierPicker({ itemId, selectedItems, onSelectionChange, disabled }: ModifierPickerProps) {
  const { t, i18n } = useTranslation();
  const links = useQuery((db) => db.query('RelItemModifierV2').where('itemId == $0', itemId));
  const linkedIds = links.map(({ modifierId }) => modifierId);
  const all = useQuery((db) => db.query('ModifierV2'));
  const offered = offeredModifiers(all, linkedIds);

  // This return has to stay below the hooks, which must run in the same order on each render.
  if (offered.length === 0) {
    return (
      <p className={styles.noModifiers}>
        <AppIcon icon="ListChecks" size={24} />
        {t('itemDetails.noModifiers')}
      </p>
    );
  }
  return (
    <fieldset>
      <legend className={styles.heading}>{t('itemDetails.options')}</legend>
      <div className={styles.modifiers}>
        {offered.map((modifier) => {
          // A modifier without a price counts as 0. A price of 0 makes the trailing test false,
          // which React leaves out, so the row gets no badge.
          const price = modifier.modifierPrice ?? 0;
          return (
            <CheckRow
              key={modifier.modifierNo}
              label={modifierLabel(modifier, i18n.language)}
              trailing={price > 0 && <Badge tone="info">+{formatMoney(price)}</Badge>}
              checked={isChosen(selectedItems, modifier)}
              disabled={disabled}
              onChange={() => onSelectionChange(toggleModifier(selectedItems, modifier))}
            />
          );
        })}
      </div>
    </fieldset>
  );
}
