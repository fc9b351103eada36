/*
 * Puts the order screen's menu together: header, category bar, items and barcode scanner. The
 * layout setting picks the component that lists the items, while the item ids and the press
 * handling stay the same for whichever is picked. That component receives ids and presses as
 * props, and the dialogs are rendered beside it.
 */
import { type ComponentType, memo } from 'react';
import { useMenuItemIds } from '@/catalogue/hooks/useMenuItemIds';
import { AppHeader } from '@/components/header';
import { useAppSelector } from '@/core/store';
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

/**
 * Moving to another layout component remounts the list and drops its state, but this component
 * stays mounted, and with it the press handlers and an open dialog.
 */
function MenuItems({ layout }: { layout: number }) {
  // A layout id that is not in the table falls back to the plain grid.
  const Layout = LAYOUTS[layout] ?? ItemGridList;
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
  const layout = useAppSelector((state) => state.displaySettings.itemLayoutType_id);
  return (
    <div className={styles.menu}>
      {/* Another layout starts without a search. */}
      <AppHeader key={layout} OpenOrders={OpenOrdersModal} />
      <CategoryList />
      <MenuItems layout={layout} />
      <ItemScanner />
    </div>
  );
});
