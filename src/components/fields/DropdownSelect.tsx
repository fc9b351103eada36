import { Select } from '@base-ui/react/select';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { classNames } from '../classNames';
import styles from './fields.module.css';

export interface DropdownOption<Value extends string = string> {
  label: string;
  value: Value;
}

interface DropdownSelectProps<Value extends string> {
  options: readonly DropdownOption<Value>[];
  value: string;
  /** Also called when the selected option is chosen again. */
  onValueChange: (value: Value) => void;
  placeholder: string;
  /** Shown above the dropdown. Without one, a screen reader calls it by its placeholder. */
  label?: string;
  /** When given, the owner opens and closes the menu. */
  isOpen?: boolean;
  onOpenChange?: (isOpen: boolean) => void;
  disabled?: boolean;
  /** For a narrow dropdown whose options may differ only at their ends. */
  wrapsOptions?: boolean;
  className?: string;
}

export function DropdownSelect<Value extends string>(props: DropdownSelectProps<Value>) {
  const { options, value, onValueChange, placeholder, label, isOpen, onOpenChange, disabled, className } = props;
  const { t } = useTranslation();
  const selected = options.find((option) => option.value === value);

  // Only a press counts: neither keys typed at the closed dropdown nor a changed list may choose for the user.
  const choose = (chosen: Value | null, { reason }: Select.Root.ChangeEventDetails) => {
    if (reason === 'item-press' && chosen !== null) onValueChange(chosen);
  };

  return (
    <Select.Root<Value>
      value={selected?.value ?? null}
      onValueChange={choose}
      open={isOpen}
      onOpenChange={(open) => onOpenChange?.(open)}
      disabled={disabled}
      modal={false}
    >
      <div className={classNames(styles.field, className)}>
        {label && <Select.Label className={styles.label}>{label}</Select.Label>}
        <Select.Trigger aria-label={label ? undefined : placeholder} className={styles.trigger}>
          <span className={classNames(styles.line, (disabled || !selected) && styles.faint)}>
            {selected?.label ?? placeholder}
          </span>
          <AppIcon icon="ChevronDown" size={20} className={styles.chevron} />
        </Select.Trigger>
      </div>
      <Select.Portal>
        <Select.Positioner alignItemWithTrigger={false} sideOffset={4} positionMethod="fixed">
          <Select.Popup className={styles.menu}>
            {options.length === 0 && <p className={styles.noOptions}>{t('actions.noData')}</p>}
            {options.map((option) => (
              <Select.Item key={option.value} value={option.value} className={styles.option}>
                <Select.ItemText className={props.wrapsOptions ? styles.lines : styles.line}>
                  {option.label}
                </Select.ItemText>
                <Select.ItemIndicator>
                  <AppIcon icon="Check" size={18} />
                </Select.ItemIndicator>
              </Select.Item>
            ))}
          </Select.Popup>
        </Select.Positioner>
      </Select.Portal>
    </Select.Root>
  );
}
