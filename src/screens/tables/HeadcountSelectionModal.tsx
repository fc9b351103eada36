/*
 * Asks for a guest count from 1 to 99 and passes it to `onConfirm`. The stepper, the quick choices
 * and the keyboard all write to one state entry, which holds the count shown and the digits typed
 * so far. The button and the keyboard's confirm both send that count.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { ChipGroup } from '@/components/choices';
import { Dialog } from '@/components/dialogs';
import { QtyStepper } from '@/components/fields';
import { type KeyEdit, useKeypadKeyboard } from '@/components/keypads';
import { clamp } from '@/core/numbers';
import { useTableWording } from '@/tables/hooks/useTableWording';
import styles from './tables.module.css';

/**
 * Also sets the number of digits: `String(MOST).length` is 2, for the stepper as for typed text.
 */
const [LEAST, MOST] = [1, 99];
const PAX_QUICK_CHOICES = [1, 2, 4, 6, 8].map((value) => ({ value, label: String(value) }));

interface HeadcountSelectionModalProps {
  tableName: string;
  onConfirm: (headCount: number) => void;
  onClose: () => void;
}

/** Mount it while it is open: each table starts at one guest. */
export function HeadcountSelectionModal({ tableName, onConfirm, onClose }: HeadcountSelectionModalProps) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  // `typed` starts empty although 1 is shown, so that a first key 4 gives 4 and not 14.
  const [{ count }, setEntry] = useState({ count: LEAST, typed: '' });
  // Drops the typed digits, so after the chip 8 a key 4 starts a new number instead of making 84.
  // Nothing is clamped here: callers must pass 1 to 99.
  const setCount = (count: number) => setEntry({ count, typed: '' });
  const body = useRef<HTMLDivElement>(null);
  // The field has no focus of its own: on a tablet that would bring up the system's keyboard.
  useKeypadKeyboard(body, {
    type: 'integer',
    setState: (edit: KeyEdit) =>
      setEntry(({ typed }) => {
        // A third digit is cut off: "12" followed by 5 stays "12". An emptied text or "0" counts
        // as 0 and is raised to 1, while `typed` keeps the text as entered.
        const text = edit(typed).slice(0, String(MOST).length);
        return { count: clamp(Number(text), LEAST, MOST), typed: text };
      }),
    onConfirm: () => onConfirm(count),
  });
  const title = t('tableList.selectPax');
  return (
    <Dialog
      isOpen
      onClose={onClose}
      title={title}
      description={tableLabel(true, tableName)}
      size="small"
      actions={<Button onClick={() => onConfirm(count)}>{t('actions.confirm')}</Button>}
    >
      <div ref={body} className={styles.pax}>
        <QtyStepper
          label={t('transaction.pax')}
          value={count}
          onChange={setCount}
          minimum={LEAST}
          maximum={MOST}
          digits={String(MOST).length}
          large
        />
        <ChipGroup
          label={title}
          options={PAX_QUICK_CHOICES}
          value={count}
          onPress={setCount}
          className={styles.paxChoices}
        />
      </div>
    </Dialog>
  );
}
