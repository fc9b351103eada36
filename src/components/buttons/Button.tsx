/*
 * Draws a text button in one of several looks, with an optional icon ahead of its content and a
 * spinner behind it while busy. `pressUnlessBusy` decides which click handler it gets.
 */
import type { ComponentProps } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import { BusyMark, pressUnlessBusy } from './busy';
import styles from './buttons.module.css';

export const BUTTON_VARIANTS = [
  'accent',
  'success',
  'danger',
  'tinted',
  'dangerTinted',
  'neutral',
  'outline',
  'plain',
] as const;

interface ButtonProps extends ComponentProps<'button'> {
  variant?: (typeof BUTTON_VARIANTS)[number];
  large?: boolean;
  icon?: IconName;
  /** Its work is under way: it shows a spinner and takes no press. */
  busy?: boolean;
}

/**
 * `onClick` is kept out of `button`, which is spread last and would put the caller's handler back
 * on a busy button. `type` stays in it, so "submit" replaces the default.
 */
export function Button({
  variant = 'accent',
  large,
  icon,
  busy,
  onClick,
  className,
  children,
  ...button
}: ButtonProps) {
  return (
    <button
      type="button"
      className={classNames(styles.button, styles[variant], large && styles.large, className)}
      {...pressUnlessBusy(busy, onClick)}
      {...button}
    >
      {icon && <AppIcon icon={icon} size={large ? 20 : 18} />}
      {children}
      {busy && <BusyMark />}
    </button>
  );
}
