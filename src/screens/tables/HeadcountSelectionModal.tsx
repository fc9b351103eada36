import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { ChipGroup } from '@/components/choices';
import { Dialog } from '@/components/dialogs';
import { QtyStepper } from '@/components/fields';
import { useTableWording } from '@/tables/hooks/useTableWording';
import styles from './tables.module.css';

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
  const [count, setCount] = useState(1);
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
      <div className={styles.pax}>
        <QtyStepper
          label={t('transaction.pax')}
          value={count}
          onChange={setCount}
          minimum={1}
          maximum={99}
          digits={2}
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
