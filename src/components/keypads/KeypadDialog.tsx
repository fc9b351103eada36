import { type CSSProperties, type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../buttons';
import { Dialog } from '../dialogs';
import { BigNumpad } from './BigNumpad';
import type { KeyEdit, NumpadType } from './keyedText';
import styles from './keypads.module.css';
import { useKeypadKeyboard } from './useKeypadKeyboard';

interface KeypadDialogProps {
  title: string;
  /** What the number is for, such as an item's name. */
  description?: string;
  /** As it is shown. */
  value: string;
  /** Nothing is typed, and the value is drawn faint. */
  isEmpty: boolean;
  type?: NumpadType;
  setState: (edit: KeyEdit) => void;
  onConfirm: () => void;
  onClose: () => void;
  /** Rows under the value. */
  children?: ReactNode;
}

/** A number keyed in on a pad or a keyboard. It is open for as long as it is mounted. */
export function KeypadDialog(props: KeypadDialogProps) {
  const { title, description, value, isEmpty, type = 'integer', setState, onConfirm, onClose, children } = props;
  const { t } = useTranslation();
  const layout = useRef<HTMLDivElement>(null);
  useKeypadKeyboard(layout, { type, setState, onConfirm });
  return (
    <Dialog isOpen onClose={onClose} title={title} description={description} className={styles.card}>
      <div ref={layout} className={styles.layout}>
        <div className={styles.display}>
          <div className={styles.field} data-empty={isEmpty}>
            <output aria-label={title} style={{ '--length': value.length } as CSSProperties}>
              {value}
            </output>
          </div>
          {children}
        </div>
        <BigNumpad type={type} setState={setState} className={styles.keys} />
        <Button large className={styles.confirm} onClick={() => onConfirm()}>
          {t('actions.confirm')}
        </Button>
      </div>
    </Dialog>
  );
}
