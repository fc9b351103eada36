import { memo } from 'react';
import { AppHeader } from '@/components/header';
import styles from './menu.module.css';

export const ItemMenu = memo(function ItemMenu() {
  return (
    <div className={styles.menu}>
      <AppHeader />
    </div>
  );
});
