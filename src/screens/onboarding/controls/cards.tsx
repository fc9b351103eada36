/*
 * Draws options as cards with an icon, for a single or a multiple choice. Both kinds share
 * `ChoiceCard`, which wraps a native radio button or checkbox in a label, so a click anywhere on
 * the card reaches the input. Cards hold no state: `selected` comes in, `onPress` goes out, and
 * the caller works out the new answer.
 */
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import choices from '@/components/choices/choices.module.css';
import { classNames } from '@/components/classNames';
import fields from '@/components/fields/fields.module.css';
import { AppIcon } from '@/resources/icons';
import type { PicturedOption } from '../options';
import styles from './cards.module.css';

interface CardGroupProps {
  label: string;
  /** Otherwise only a screen reader tells it. */
  showsLabel?: boolean;
  columns: 2 | 3;
  children: ReactNode;
}

/**
 * The name is set through `aria-label`, so the group has one even when no legend is drawn.
 */
export function CardGroup({ label, showsLabel, columns, children }: CardGroupProps) {
  return (
    <fieldset aria-label={label} className={styles.group} data-columns={columns}>
      {showsLabel && <legend className={classNames(fields.label, styles.caption)}>{label}</legend>}
      {children}
    </fieldset>
  );
}

interface CardProps {
  item: PicturedOption;
  selected: boolean;
  onPress(): void;
}

/**
 * What remains in `input` after the card's own props is the type and, for radio buttons, the name.
 * A description switches the card to the tall style.
 */
function ChoiceCard({ item, selected, onPress, ...input }: CardProps & Pick<ComponentProps<'input'>, 'type' | 'name'>) {
  const { t } = useTranslation();
  return (
    <label className={item.description ? styles.tall : styles.card}>
      <input {...input} checked={selected} className={classNames(choices.input, styles.input)} onChange={onPress} />
      <span className={styles.icon}>
        <AppIcon icon={item.icon} size={22} strokeWidth={2} />
      </span>
      <span className={styles.texts}>
        {t(item.label)}
        {item.description && <span className={styles.description}>{t(item.description)}</span>}
      </span>
      {input.type === 'checkbox' && (
        <span className={classNames(choices.check, styles.check)}>
          {selected && <AppIcon icon="Check" strokeWidth={3.5} />}
        </span>
      )}
    </label>
  );
}

/** One choice among the cards of its `group`. */
export function OptionCard({ group, ...card }: CardProps & { group: string }) {
  // The shared `name` makes the browser treat the cards as one group, in which the arrow keys move
  // the choice. Two groups on the same page need different names.
  return <ChoiceCard {...card} type="radio" name={group} />;
}

/**
 * Pressing a ticked card calls `onPress` as well, so the caller has to handle both adding and
 * removing.
 */
export function MultiSelectRow(card: CardProps) {
  return <ChoiceCard {...card} type="checkbox" />;
}
