/*
 * Draws a button that holds only an icon, so `label` becomes its accessible name.
 */
import type { ComponentProps } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import styles from './buttons.module.css';

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: IconName;
  /** What a screen reader says, as there is no text. */
  label: string;
  size?: number;
}

/**
 * `className` is taken out of the rest, or the later spread would replace the button's own style.
 */
export function IconButton({ icon, label, size = 20, className, ...button }: IconButtonProps) {
  return (
    <button type="button" aria-label={label} className={classNames(styles.iconButton, className)} {...button}>
      <AppIcon icon={icon} size={size} />
    </button>
  );
}
