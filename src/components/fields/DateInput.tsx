import { type DateMode, formatDateInputValue } from './dateInputValues';
import styles from './fields.module.css';
import { TextField } from './TextField';

const INPUT_TYPES = { date: 'date', time: 'time', datetime: 'datetime-local' };
/** Without a bound the field takes years of six digits. */
const LATEST = new Date(9999, 11, 31, 23, 59);

export interface DateInputProps {
  label: string;
  mode?: DateMode;
  /** From `formatDateInputValue`, and for `parseDateInputValue`. Empty while the entry is incomplete. */
  value: string;
  onChange(value: string): void;
  minimumDate?: Date;
  maximumDate?: Date;
}

/** The browser's own field, with its calendar. */
export function DateInput({ mode = 'date', onChange, minimumDate, maximumDate = LATEST, ...field }: DateInputProps) {
  return (
    <TextField
      {...field}
      type={INPUT_TYPES[mode]}
      min={minimumDate && formatDateInputValue(minimumDate, mode)}
      max={formatDateInputValue(maximumDate, mode)}
      className={styles.date}
      onChangeText={onChange}
    />
  );
}
