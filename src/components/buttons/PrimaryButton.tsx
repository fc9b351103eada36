import type { ReactNode } from 'react';
import { classNames } from '../classNames';
import { BusyMark, pressUnlessBusy } from './busy';
import styles from './buttons.module.css';

interface PrimaryButtonProps {
  buttonText: string;
  faIcon?: ReactNode;
  /** Without one, the button submits the form that it stands in. */
  buttonAction?: () => void;
  /** The id of that form, where it stands outside it. */
  form?: string;
  disabled?: boolean;
  busy?: boolean;
  className?: string;
}

/** The one main action of a screen. */
export function PrimaryButton({
  buttonText,
  faIcon,
  buttonAction,
  form,
  disabled,
  busy,
  className,
}: PrimaryButtonProps) {
  return (
    <button
      type={buttonAction ? 'button' : 'submit'}
      className={classNames(styles.primary, className)}
      form={form}
      disabled={disabled}
      {...pressUnlessBusy(busy, () => buttonAction?.())}
    >
      {faIcon}
      {buttonText}
      {busy && <BusyMark />}
    </button>
  );
}
