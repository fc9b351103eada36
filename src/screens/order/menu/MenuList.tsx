/*
 * Wraps a virtual list with what the menu layouts have in common. A layout supplies ids, sizes and
 * a renderItem function, and this component turns each list index into an id and its ordered
 * quantity. Quantities are read once here and passed down, so the entries need not look them up.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '@/components/classNames';
import { VirtualList } from '@/components/lists';
import { useAppSelector } from '@/core/store';
import { useCatalogueRefresh } from '@/ordering/hooks/useCatalogueRefresh';
import { useOrderedQuantities } from '@/ordering/hooks/useOrderedQuantities';
import type { ItemPresses } from './ItemPresses';
import styles from './menu.module.css';
import { MenuEmptyView, MenuHeading, MenuLoadingView } from './menuViews';
import { useItemCategorySwipe } from './useItemCategorySwipe';

export interface LayoutProps {
  /** Undefined while they are being worked out. */
  itemIds: readonly string[] | undefined;
  presses: ItemPresses;
}

interface MenuListProps extends Pick<LayoutProps, 'itemIds'> {
  columns: number;
  rowHeight: number;
  renderItem: (itemId: string, orderedQty: number) => ReactNode;
  /** Beside the category's name. */
  accessory?: ReactNode;
  /**
   * Both switches default to true, so a layout mentions them just to turn a gesture off, as
   * sorting does.
   */
  canSwipe?: boolean;
  canRefresh?: boolean;
  /** For the element that scrolls. */
  className?: string;
}

/** What the three layouts share: the heading, the empty views, the category swipe and pull to refresh. */
export function MenuList(props: MenuListProps) {
  const { itemIds, columns, rowHeight, renderItem, accessory, canSwipe = true, canRefresh = true, className } = props;
  const { t } = useTranslation();
  const swiped = useItemCategorySwipe({ enabled: canSwipe });
  const quantities = useOrderedQuantities();
  const { isRefreshing, refresh } = useCatalogueRefresh();
  // Category 3 with the search "tea" gives "3 tea". Any change of this text changes the list's key
  // and so mounts a new list, which also happens while a search is being typed. Returning one
  // string lets the selector compare by value, where a new object would count as a change each
  // time.
  const listing = useAppSelector(
    ({ categoryFilter, searchFilter }) => `${categoryFilter.selectedCategoryNo} ${searchFilter.searchItemFilterInput}`,
  );

  function renderIndex(index: number) {
    // An index without an id becomes an empty id with quantity 0, which leaves it to the entry to
    // cope with an item that does not exist.
    const id = itemIds?.[index] ?? '';
    return renderItem(id, quantities.get(id) ?? 0);
  }

  // Undefined ids give a count of 0, so the empty view appears. It shows the loading animation
  // while ids are undefined or a refresh is running, and the "nothing here" text for a list that
  // is really empty.
  return (
    <div ref={swiped} className={styles.list}>
      <VirtualList
        // Another listing starts at its top.
        key={listing}
        label={t('menuList.title')}
        count={itemIds?.length ?? 0}
        columns={columns}
        rowHeight={rowHeight}
        renderItem={renderIndex}
        header={
          <div className={styles.head}>
            <MenuHeading />
            {accessory}
          </div>
        }
        empty={isRefreshing || !itemIds ? <MenuLoadingView /> : <MenuEmptyView />}
        onRefresh={canRefresh ? refresh : undefined}
        className={classNames(styles.scroller, className)}
      />
    </div>
  );
}
