/*
 * Builds the two layouts whose items can be dragged into an order of one's own. SortableLayout
 * joins them: useCustomOrder supplies the ids in order and the drop function, DragToSort handles
 * the gesture, and MenuList shows the entries. A chip beside the heading switches sorting on,
 * which changes how entries take presses and turns the category swipe off. The two exported
 * layouts differ in their entry, sizes and drag rules.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useCustomOrder } from '@/catalogue/hooks/useCustomOrder';
import { Chip } from '@/components/choices';
import { classNames } from '@/components/classNames';
import { RESET_SEARCH_ITEM_FILTER, useAppDispatch, useAppSelector } from '@/core/store';
import { useOrderedQuantities } from '@/ordering/hooks/useOrderedQuantities';
import { sortableGridColumns } from '@/ordering/rules/menuLayout';
import { useIsLandscape, useWindowMeasure } from '@/resources/theme';
import type { ItemPresses } from '../ItemPresses';
import { type LayoutProps, MenuList } from '../MenuList';
import type { ItemButtonProps } from '../useItemButton';
import { centredOnPointer, type DragRules, DragToSort, SortableEntry, upAndDown } from './DragToSort';
import { ItemDraggableGridTile, ItemDraggableRow } from './entries';
import styles from './sortable.module.css';

const ARRIVAL_MS = 600;
/**
 * Both rule sets stand outside the components because DragToSort builds its sensor options anew
 * whenever the rules object changes. Rows form one column, so they follow the finger up and down
 * only.
 */
const ROW_DRAG: DragRules = { hold: { delay: 500, tolerance: 12 }, follows: [upAndDown], scrollMargin: 80 };
/**
 * Tiles lift sooner, after 200 ms instead of 500, but allow less movement meanwhile: 5 instead of
 * 12.
 */
const TILE_DRAG: DragRules = { hold: { delay: 200, tolerance: 5 }, follows: [centredOnPointer], scrollMargin: 90 };

type Entry = ComponentType<ItemButtonProps>;

/**
 * The lifted copy is drawn outside MenuList, so it has to look up its ordered quantity itself. It
 * is given no press handlers.
 */
function LiftedEntry({ itemId, Entry }: { itemId: string; Entry: Entry }) {
  return <Entry itemId={itemId} selectedItemQty={useOrderedQuantities().get(itemId) ?? 0} />;
}

interface SortableLayoutProps extends LayoutProps {
  Entry: Entry;
  columns: number;
  rowHeight: number;
  drag: DragRules;
  /** What an entry still takes while the switch is on. */
  pressesWhileSorting?: Partial<ItemPresses>;
  className?: string;
}

function SortableLayout(props: SortableLayoutProps) {
  const { presses, Entry, columns, rowHeight, drag, pressesWhileSorting, className } = props;
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const { itemIds, drop } = useCustomOrder(props.itemIds);
  const [isSwitchedOn, setSwitchedOn] = useState(false);
  // Sorting needs the switch and a drop function from useCustomOrder. If drop becomes undefined,
  // sorting pauses although the switch stays on, and it resumes when drop is back.
  const isSorting = isSwitchedOn && drop !== undefined;

  function flip() {
    // Flips what the chip shows and not the raw switch, so a press while sorting is paused leaves
    // the switch on.
    setSwitchedOn(!isSorting);
    // The search is cleared in both directions, so sorting starts and ends with an unfiltered
    // list.
    dispatch(RESET_SEARCH_ITEM_FILTER());
  }

  // While not sorting, onDrop is undefined and that disables dragging, though the entries keep
  // their wrappers. Pull to refresh is held back just while an entry is lifted, so that it does
  // not compete with the drag.
  return (
    <DragToSort
      ids={itemIds}
      rules={drag}
      onDrop={isSorting ? drop : undefined}
      renderLifted={(id) => <LiftedEntry itemId={id} Entry={Entry} />}
    >
      {(isDragging) => (
        <MenuList
          itemIds={itemIds}
          columns={columns}
          rowHeight={rowHeight}
          renderItem={(id, qty) => (
            <SortableEntry key={id} id={id}>
              <Entry itemId={id} selectedItemQty={qty} {...(isSorting ? pressesWhileSorting : presses)} />
            </SortableEntry>
          )}
          accessory={<Chip icon="GripVertical" label={t('menuList.draggable')} selected={isSorting} onPress={flip} />}
          canSwipe={!isSorting}
          canRefresh={!isDragging}
          className={classNames(className, isSorting && styles.sorting)}
        />
      )}
    </DragToSort>
  );
}

/** True while a category's first rows rise one after the other. Rows that are scrolled to later are simply there. */
function useIsArriving(): boolean {
  const categoryNo = useAppSelector((state) => state.categoryFilter.selectedCategoryNo);
  // Undefined at first, so the category shown on mounting counts as arriving too.
  const [arrivedNo, setArrivedNo] = useState<number>();
  useEffect(() => {
    // Leaving a category early cancels its timer, so the number stored belongs to one that was
    // shown for the full 600 ms.
    const timer = setTimeout(() => setArrivedNo(categoryNo), ARRIVAL_MS);
    return () => clearTimeout(timer);
  }, [categoryNo]);
  // Comparing the numbers makes the change visible in the same render. Going from 3 to 5 compares
  // 3 with 5 and gives true at once, until the timer stores 5. Going back to 3 before then gives
  // false, without a second animation.
  return arrivedNo !== categoryNo;
}

/**
 * While sorting, a row still takes a tap but no long press, since holding it for 500 ms lifts it.
 * The tiles below pass no such handlers and take neither.
 */
export function ItemDraggableList(props: LayoutProps) {
  const isArriving = useIsArriving();
  return (
    <SortableLayout
      {...props}
      Entry={ItemDraggableRow}
      columns={1}
      rowHeight={84}
      drag={ROW_DRAG}
      pressesWhileSorting={{ handlePress: props.presses.handlePress }}
      className={classNames(styles.rows, isArriving && styles.arriving)}
    />
  );
}

/**
 * The key changes when the screen is turned, which mounts the layout anew with sorting switched
 * off and no drag under way.
 */
export function ItemDraggableGridList(props: LayoutProps) {
  const columns = useWindowMeasure(sortableGridColumns);
  return (
    <SortableLayout
      key={String(useIsLandscape())}
      {...props}
      Entry={ItemDraggableGridTile}
      columns={columns}
      rowHeight={120}
      drag={TILE_DRAG}
      className={styles.tiles}
    />
  );
}
