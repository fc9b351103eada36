import { memo } from 'react';
import { useMenuItemIds } from '@/catalogue/hooks/useMenuItemIds';
import { AppHeader } from '@/components/header';
import { OpenOrdersModal } from '../cart';
import { CategoryList } from './CategoryList';
import { ItemGridList } from './ItemGridList';
import { useItemPresses } from './ItemPresses';
import { ItemScanner } from './ItemScanner';
import styles from './menu.module.css';

function MenuItems() {
  const itemIds = useMenuItemIds();
  const { presses, dialogs } = useItemPresses();
  return (
    <>
      <ItemGridList itemIds={itemIds} presses={presses} />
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
