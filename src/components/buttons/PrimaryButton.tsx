import type { ReactNode } from 'react';
import { classNames } from '../classNames';
import styles from './buttons.module.css';

interface PrimaryButtonProps {
  buttonText: string;
  faIcon?: ReactNode;
  /** Without one, the button submits the form that it stands in. */
  buttonAction?: () => void;
  disabled?: boolean;
  className?: string;
}

/** The one main action of a screen. */
export function PrimaryButton({ buttonText, faIcon, buttonAction, disabled, className }: PrimaryButtonProps) {
  return (
    <button
      type={buttonAction ? 'button' : 'submit'}
      className={classNames(styles.primary, className)}
      disabled={disabled}
      onClick={() => buttonAction?.()}
    >
      {faIcon}
      {buttonText}
    </button>
  );
}
