/*
 * Lays out the rows of settings pages: icon, title and description at the start, a control at the
 * end. `RowStart` draws the beginning of them all. The info, switch and button rows reach it
 * through `SettingRow` and add only their control, while the select and link rows put it into an
 * element of their own. The rows hold no state: values come in as props, and changes go out
 * through callbacks.
 */
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { Button } from '../buttons';
import { classNames } from '../classNames';
import { type DropdownOption, DropdownSelect, Switch } from '../fields';
import { filledWith } from '../filledWith';
import styles from './rows.module.css';

interface RowProps {
  title: string;
  description?: string;
  /** A name is drawn on a tile, as the settings pages have it. */
  faIcon?: IconName | ReactElement;
}

/** What every row begins with. One geometry for all, so that mixed rows line up on a page. */
function RowStart({ title, description, faIcon, singleLine }: RowProps & { singleLine?: boolean }) {
  // A string is taken for an icon's name and gets the tile. An element is drawn as it is, and
  // without an icon nothing is held free for one.
  return (
    <>
      {typeof faIcon === 'string' ? (
        <span className={styles.tile}>
          <AppIcon icon={faIcon} size={20} strokeWidth={2} />
        </span>
      ) : (
        faIcon
      )}
      <span className={classNames(styles.texts, singleLine && styles.singleLine)}>
        <span className={styles.title}>{title}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
    </>
  );
}

/** A row that ends in controls of the caller's own. */
export function SettingRow({ children, ...start }: RowProps & { children: ReactNode }) {
  return (
    <div className={styles.row}>
      <RowStart {...start} />
      {children}
    </div>
  );
}

interface InfoRowProps extends RowProps {
  status?: string;
  statusColor?: string;
  singleLine?: boolean;
}

/**
 * `singleLine` is not among the props that `SettingRow` declares, but it travels through it inside
 * `start` and reaches `RowStart`. If `SettingRow` picked its props by name, it would be lost
 * without a type error.
 */
export function InfoRow({ status, statusColor, ...start }: InfoRowProps) {
  return (
    <SettingRow {...start}>
      {status && (
        <span className={styles.pill} style={filledWith(statusColor)}>
          {status}
        </span>
      )}
    </SettingRow>
  );
}

interface SettingSwitchRowProps extends RowProps {
  isSwitchOn: boolean;
  onToggle: (isOn: boolean) => void;
  disabled?: boolean;
}

export function SettingSwitchRow({ isSwitchOn, onToggle, disabled, ...start }: SettingSwitchRowProps) {
  // The title doubles as the switch's label, as the text beside it is not tied to it in the
  // markup.
  return (
    <SettingRow {...start}>
      <Switch label={start.title} isOn={isSwitchOn} onToggle={onToggle} disabled={disabled} />
    </SettingRow>
  );
}

interface SettingButtonRowProps extends RowProps, Pick<ComponentProps<typeof Button>, 'variant' | 'busy' | 'disabled'> {
  buttonText: string;
  buttonColor?: string;
  /**
   * Called without the click event, so a function with an optional parameter of its own can be
   * passed as it is.
   */
  onPress: () => void;
}

export function SettingButtonRow(props: SettingButtonRowProps) {
  const { buttonText, buttonColor, onPress, variant = 'neutral', busy, disabled, ...start } = props;
  // A button's text may be the same in several rows, so the row's title goes along as its
  // `aria-description`.
  return (
    <SettingRow {...start}>
      <Button
        variant={variant}
        busy={busy}
        disabled={disabled}
        aria-description={start.title}
        className={styles.action}
        style={filledWith(buttonColor)}
        onClick={() => onPress()}
      >
        {buttonText}
      </Button>
    </SettingRow>
  );
}

interface SettingSelectRowProps<Value extends string> extends RowProps {
  options: readonly DropdownOption<Value>[];
  /**
   * Wider than `Value`, so a stored value that is not among the options can still be passed, while
   * `onChange` gives back only a `Value`.
   */
  value: string;
  placeholder: string;
  onChange: (value: Value) => void;
  disabled?: boolean;
  /** For options of several words. */
  wide?: boolean;
  /** Stands before the list. */
  accessory?: ReactNode;
}

/** Where the page is narrow, the list stands below the title. */
export function SettingSelectRow<Value extends string>(props: SettingSelectRowProps<Value>) {
  // `list` keeps what belongs to the dropdown itself: options, value, placeholder and `disabled`.
  const { title, description, faIcon, onChange, wide, accessory, ...list } = props;
  return (
    <fieldset aria-label={title} className={styles.selectRow}>
      <RowStart title={title} description={description} faIcon={faIcon} />
      {accessory}
      <DropdownSelect {...list} className={classNames(styles.select, wide && styles.wide)} onValueChange={onChange} />
    </fieldset>
  );
}

export function SettingLinkRow({ onPress, ...start }: RowProps & { onPress: () => void }) {
  // The whole row is one button. `RowStart` can stand in it because its own markup is made of
  // spans; block elements such as a `div` are not valid inside a button.
  return (
    <button type="button" className={styles.link} onClick={() => onPress()}>
      <RowStart {...start} />
      <AppIcon icon="ChevronRight" size={15} />
    </button>
  );
}
