/*
 * Shows one bill line in the split list, with the units left, the units chosen for the current
 * part and controls to add or remove. It changes nothing itself: both presses go to the parent,
 * which passes new units back.
 */
import { useTranslation } from 'react-i18next';
import type { OfferedUnits } from '@/afterSale/rules/splitSelection';
import { IconButton } from '@/components/buttons';
import type { TransItemV2 } from '@/core/database';
import { AppIcon } from '@/resources/icons';
import { modifierNames } from '@/sales/rules/modifiers';
import styles from './split.module.css';

interface SplitItemRowProps {
  item: TransItemV2;
  units: OfferedUnits;
  onAdd(): void;
  onDelete(): void;
}

export function SplitItemRow({ item, units: { left, chosen }, onAdd, onDelete }: SplitItemRowProps) {
  const { t } = useTranslation();
  // With 3 left and 2 chosen the row is mixed and its badge reads 2; at 3 it is pressed and the
  // badge becomes a check mark. With 3 left and none chosen there is no badge, and the minus
  // button is disabled.
  const isAll = chosen >= left;
  // Two lines of one dish can only be told apart by these.
  const particulars = [...modifierNames(item.modifiers), item.noteRemarks].filter(Boolean).join(', ');
  return (
    <li className={styles.row}>
      <button
        type="button"
        aria-pressed={isAll || (chosen > 0 && 'mixed')}
        className={styles.box}
        onClick={() => onAdd()}
      >
        <span className={styles.qty}>{`${left}x`}</span>
        <span className={styles.name}>
          {item.titleName}
          {particulars && <small>{particulars}</small>}
        </span>
        {chosen > 0 && (
          <span className={styles.count}>{isAll ? <AppIcon icon="Check" strokeWidth={3} /> : chosen}</span>
        )}
      </button>
      <IconButton
        icon="CircleMinus"
        size={26}
        label={`${t('actions.remove')}: ${item.titleName}`}
        disabled={chosen === 0}
        className={styles.minus}
        onClick={() => onDelete()}
      />
    </li>
  );
}
