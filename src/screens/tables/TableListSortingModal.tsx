/*
 * Lets the user pick one of four sort orders for the table grid. A choice is written to the
 * display settings in the store, from where the grid reads the id and sorts its cells again, and
 * the dialog then closes.
 */
import { useTranslation } from 'react-i18next';
import { Dialog } from '@/components/dialogs';
import { SET_TABLE_SORT_METHOD, useAppDispatch, useAppSelector } from '@/core/store';
import { AppIcon } from '@/resources/icons';
import { TABLE_SORT } from '@/tables/rules/tableOrder';
import styles from './tables.module.css';

/**
 * `title` is a text key, translated when shown. `name` is stored next to the id as it stands here,
 * so it does not follow the language.
 */
const OPTIONS = [
  { id: TABLE_SORT.byName, title: 'tableList.ascName', icon: 'ArrowUpAZ', name: 'ASC Name' },
  { id: TABLE_SORT.byNameDescending, title: 'tableList.descName', icon: 'ArrowDownAZ', name: 'DESC Name' },
  { id: TABLE_SORT.heldFirst, title: 'tableList.heldTimeFirst', icon: 'Clock3', name: 'Held Table Time First' },
  { id: TABLE_SORT.heldLast, title: 'tableList.heldTimeLast', icon: 'Clock3', name: 'Held Table Time Last' },
] as const;

interface TableListSortingModalProps {
  isOpen: boolean;
  onClose: () => void;
}

export function TableListSortingModal({ isOpen, onClose: hide }: TableListSortingModalProps) {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  // The mark follows the store, not a local state. An id outside the options leaves all four
  // unmarked.
  const chosenId = useAppSelector((state) => state.displaySettings.tableSortMethodID);

  // Applies at once, without a confirm step. Pressing the option already chosen stores it again
  // and closes.
  function choose(tableSortMethodID: number, tableSortMethodName: string) {
    dispatch(SET_TABLE_SORT_METHOD({ tableSortMethodID, tableSortMethodName }));
    hide();
  }

  return (
    <Dialog isOpen={isOpen} onClose={hide} title={t('tableList.tableSortTitle')} size="small">
      <div className={styles.sortOptions}>
        {OPTIONS.map(({ id, title, icon, name }) => (
          <button key={id} type="button" aria-pressed={id === chosenId} onClick={() => choose(id, name)}>
            <AppIcon icon={icon} size={22} />
            <span>{t(title)}</span>
            {id === chosenId && <AppIcon icon="Check" size={20} strokeWidth={3} />}
          </button>
        ))}
      </div>
    </Dialog>
  );
}
