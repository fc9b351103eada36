import { useTranslation } from 'react-i18next';
import { VirtualList } from '@/components/lists';
import { useAppSelector } from '@/core/store';
import { useCatalogueRefresh } from '@/ordering/hooks/useCatalogueRefresh';
import { useOrderedQuantities } from '@/ordering/hooks/useOrderedQuantities';
import { gridColumns, ITEM_FRAME } from '@/ordering/rules/menuLayout';
import { useWindowMeasure } from '@/resources/theme';
import { ItemCard } from './ItemCard';
import type { ItemPresses } from './ItemPresses';
import styles from './menu.module.css';
import { MenuEmptyView, MenuHeading, MenuLoadingView } from './menuViews';
import { useItemCategorySwipe } from './useItemCategorySwipe';

const ROW_HEIGHT = { withPicture: 216, plain: 180 };

interface ItemGridListProps {
  /** Undefined while they are being worked out. */
  itemIds: readonly string[] | undefined;
  presses: ItemPresses;
}

export function ItemGridList({ itemIds, presses }: ItemGridListProps) {
  const { t } = useTranslation();
  const swiped = useItemCategorySwipe();
  const quantities = useOrderedQuantities();
  const { isRefreshing, refresh } = useCatalogueRefresh();
  const columns = useWindowMeasure(gridColumns);
  const isPlain = useAppSelector((state) => state.displaySettings.itemFrameType_id === ITEM_FRAME.none);
  const listing = useAppSelector(
    ({ categoryFilter, searchFilter }) => `${categoryFilter.selectedCategoryNo} ${searchFilter.searchItemFilterInput}`,
  );

  function renderItem(index: number) {
    const id = itemIds?.[index] ?? '';
    return <ItemCard key={id} itemId={id} selectedItemQty={quantities.get(id) ?? 0} {...presses} />;
  }

  return (
    <div ref={swiped} className={styles.list}>
      <VirtualList
        // Another listing starts at its top.
        key={listing}
        label={t('menuList.title')}
        count={itemIds?.length ?? 0}
        columns={columns}
        rowHeight={isPlain ? ROW_HEIGHT.plain : ROW_HEIGHT.withPicture}
        renderItem={renderItem}
        header={<MenuHeading />}
        empty={isRefreshing || !itemIds ? <MenuLoadingView /> : <MenuEmptyView />}
        onRefresh={refresh}
        className={styles.scroller}
      />
    </div>
  );
}
