import { type ComponentType, memo, useCallback, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { filledWith } from '../filledWith';
import { HeldDuration } from './HeldDuration';
import styles from './TableButton.module.css';

/** What a card shows of the table's open bill. */
interface HeldTable {
  id: string;
  receiptNo?: string | null;
  headCount?: number | null;
  startDatetime?: Date | null;
}

interface TableButtonProps {
  color: string;
  titleName: string;
  displayName?: string;
  /** Absent for a free table. */
  heldTable?: HeldTable;
  /** When the table has several. Their number then takes the place of the receipt's. */
  openBills?: readonly HeldTable[];
  /** Draws the kitchen's progress on the bills, at the right of the receipt number. */
  KitchenChip?: ComponentType<{ bills: readonly { id: string }[] }>;
  /** Without one the card is dimmed and takes no tap. */
  onPressAction?: () => void;
}

/** A card with its margins. */
export const TABLE_CELL_HEIGHT = 112;

/** A longer name is set smaller: its end is often what tells one table from the next. */
const LONGEST_LARGE_NAME = 8;

interface HeldFaceProps extends Pick<TableButtonProps, 'openBills' | 'KitchenChip'> {
  name: string;
  bill: HeldTable;
}

function HeldFace({ name, bill, openBills = [bill], KitchenChip }: HeldFaceProps) {
  const { t } = useTranslation();
  return (
    <>
      <span className={styles.top}>
        <span className={styles.receipt}>
          <bdi>
            {openBills.length > 1
              ? t('tableList.openBills', { count: openBills.length })
              : bill.receiptNo || t('transaction.noRecorded')}
          </bdi>
        </span>
        {KitchenChip && <KitchenChip bills={openBills} />}
      </span>
      <span className={styles.body}>
        <span className={styles.heldName} data-long={name.length > LONGEST_LARGE_NAME}>
          {name}
        </span>
        <span className={styles.facts}>
          {Boolean(bill.headCount) && (
            <span className={styles.fact}>
              <AppIcon icon="Users" size={14} />
              {bill.headCount}
            </span>
          )}
          <HeldDuration startDatetime={bill.startDatetime} />
        </span>
      </span>
    </>
  );
}

const TableCard = memo(function TableCard(props: TableButtonProps) {
  const { color, titleName, displayName, heldTable, openBills, KitchenChip, onPressAction } = props;
  const name = displayName || titleName;
  return (
    <button
      type="button"
      className={styles.card}
      style={filledWith(color)}
      disabled={!onPressAction}
      onClick={onPressAction}
    >
      {heldTable ? (
        <HeldFace name={name} bill={heldTable} openBills={openBills} KitchenChip={KitchenChip} />
      ) : (
        <span className={styles.freeName} data-long={name.length > LONGEST_LARGE_NAME}>
          {name}
        </span>
      )}
    </button>
  );
});

/** One cell of the table grid. A new handler does not redraw the card, yet a tap always calls the latest one. */
export function TableButton({
  color,
  titleName,
  displayName,
  heldTable,
  openBills,
  KitchenChip,
  onPressAction,
}: TableButtonProps) {
  const latestAction = useRef(onPressAction);
  useLayoutEffect(() => {
    latestAction.current = onPressAction;
  });
  const press = useCallback(() => latestAction.current?.(), []);
  return (
    <TableCard
      {...{ color, titleName, displayName, heldTable, openBills, KitchenChip }}
      onPressAction={onPressAction && press}
    />
  );
}
