import { type ComponentType, memo, useEffect } from 'react';
import { useMenuItemIds } from '@/catalogue/hooks/useMenuItemIds';
import { AppHeader } from '@/components/header';
import { RESET_SEARCH_ITEM_FILTER, useAppDispatch, useAppSelector } from '@/core/store';
import { ITEM_LAYOUT } from '@/ordering/rules/menuLayout';
import { OpenOrdersModal } from '../cart';
import { CategoryList } from './CategoryList';
import { ItemGridList } from './ItemGridList';
import { useItemPresses } from './ItemPresses';
import { ItemScanner } from './ItemScanner';
import type { LayoutProps } from './MenuList';
import styles from './menu.module.css';
import { ItemDraggableGridList, ItemDraggableList } from './sortable/layouts';

const LAYOUTS: Record<number, ComponentType<LayoutProps>> = {
  [ITEM_LAYOUT.grid]: ItemGridList,
  [ITEM_LAYOUT.sortableList]: ItemDraggableList,
  [ITEM_LAYOUT.sortableGrid]: ItemDraggableGridList,
};

function MenuItems() {
  const dispatch = useAppDispatch();
  const Layout = LAYOUTS[useAppSelector((state) => state.displaySettings.itemLayoutType_id)] ?? ItemGridList;
  // Another layout starts without a search.
  useEffect(() => () => void dispatch(RESET_SEARCH_ITEM_FILTER()), [dispatch, Layout]);
  const itemIds = useMenuItemIds();
  const { presses, dialogs } = useItemPresses();
  return (
    <>
      <Layout itemIds={itemIds} presses={presses} />
      {dialogs}
    </>
  );
}

export const ItemMenu = memo(function ItemMenu() {
  return (
    <div className={styles.menu}>
      <AppHeader OpenOrders={OpenOrdersModal} />
      <CategoryList />
      <MenuItems />
      <ItemScanner />
    </div>
  );
});
