import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { classNames } from '../classNames';
import { pressOnContact } from '../gestures';
import { editOfKey, type KeyEdit, type NumpadType } from './keyedText';
import styles from './keypads.module.css';

const UPPER_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];

const EDITING_KEYS = {
  Backspace: { face: <AppIcon icon="Delete" size={30} strokeWidth={2} />, label: 'actions.delete' },
  Delete: { face: 'C', label: 'actions.clear' },
} as const;

function BigNumpadKey({ numKey, handlePress }: { numKey: string; handlePress: (numKey: string) => void }) {
  const { t } = useTranslation();
  const editing = numKey === 'Backspace' || numKey === 'Delete' ? EDITING_KEYS[numKey] : undefined;
  return (
    // It never takes the focus: a keyboard has these keys itself, and its Enter is to confirm.
    <button
      type="button"
      tabIndex={-1}
      aria-label={editing && t(editing.label)}
      className={styles.key}
      onMouseDown={(event) => event.preventDefault()}
      {...pressOnContact(() => handlePress(numKey))}
    >
      {editing?.face ?? numKey}
    </button>
  );
}

interface BigNumpadProps {
  /** A state's setter serves. The pad sets no limit; its user filters. */
  setState: (edit: KeyEdit) => void;
  /** "decimal" has a point in place of the delete key. */
  type?: NumpadType;
  /** It may set `--key`, the height of a key. */
  className?: string;
}

export function BigNumpad({ setState, type = 'integer', className }: BigNumpadProps) {
  function press(key: string) {
    const edit = editOfKey(key, type);
    if (edit) setState(edit);
  }
  return (
    <div className={classNames(styles.pad, className)}>
      {[...UPPER_KEYS, type === 'decimal' ? '.' : 'Backspace', '0', 'Delete'].map((key) => (
        <BigNumpadKey key={key} numKey={key} handlePress={press} />
      ))}
    </div>
  );
}
