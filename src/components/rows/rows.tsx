import type { ReactNode } from 'react';
import { AppIcon } from '@/resources/icons';
import { Button } from '../buttons';
import { classNames } from '../classNames';
import { Switch } from '../fields';
import { filledWith } from '../filledWith';
import styles from './rows.module.css';

interface RowProps {
  title: string;
  description?: string;
  faIcon?: ReactNode;
}

/** What every row begins with. One geometry for all, so that mixed rows line up on a page. */
function RowStart({ title, description, faIcon, singleLine }: RowProps & { singleLine?: boolean }) {
  return (
    <>
      {faIcon}
      <span className={classNames(styles.texts, singleLine && styles.singleLine)}>
        <span className={styles.title}>{title}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
    </>
  );
}

interface InfoRowProps extends RowProps {
  status?: string;
  statusColor?: string;
  singleLine?: boolean;
}

export function InfoRow({ status, statusColor, ...start }: InfoRowProps) {
  return (
    <div className={styles.row}>
      <RowStart {...start} />
      {status && (
        <span className={styles.pill} style={filledWith(statusColor)}>
          {status}
        </span>
      )}
    </div>
  );
}

interface SettingSwitchRowProps extends RowProps {
  isSwitchOn: boolean;
  onToggle: (isOn: boolean) => void;
  disabled?: boolean;
}

export function SettingSwitchRow({ isSwitchOn, onToggle, disabled, ...start }: SettingSwitchRowProps) {
  return (
    <div className={styles.row}>
      <RowStart {...start} />
      <Switch label={start.title} isOn={isSwitchOn} onToggle={onToggle} disabled={disabled} />
    </div>
  );
}

interface SettingButtonRowProps extends RowProps {
  buttonText: string;
  buttonColor?: string;
  onPress: () => void;
}

export function SettingButtonRow({ buttonText, buttonColor, onPress, ...start }: SettingButtonRowProps) {
  return (
    <div className={styles.row}>
      <RowStart {...start} />
      <Button
        variant="neutral"
        aria-description={start.title}
        className={styles.action}
        style={filledWith(buttonColor)}
        onClick={() => onPress()}
      >
        {buttonText}
      </Button>
    </div>
  );
}

export function SettingLinkRow({ onPress, ...start }: RowProps & { onPress: () => void }) {
  return (
    <button type="button" className={styles.link} onClick={() => onPress()}>
      <RowStart {...start} />
      <AppIcon icon="ChevronRight" size={15} />
    </button>
  );
}
