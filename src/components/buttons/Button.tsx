import type { ComponentProps } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import styles from './buttons.module.css';

export const BUTTON_VARIANTS = ['accent', 'danger', 'neutral', 'tinted', 'outline', 'plain'] as const;

interface ButtonProps extends ComponentProps<'button'> {
  variant?: (typeof BUTTON_VARIANTS)[number];
  large?: boolean;
  icon?: IconName;
}

export function Button({ variant = 'accent', large, icon, className, children, ...button }: ButtonProps) {
  return (
    <button
      type="button"
      className={classNames(styles.button, styles[variant], large && styles.large, className)}
      {...button}
    >
      {icon && <AppIcon icon={icon} size={large ? 20 : 18} />}
      {children}
    </button>
  );
}
