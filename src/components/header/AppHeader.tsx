/*
 * Lays out the bar in three parts: the mark, a group of states and accessories, and the search
 * bar. The route's name decides on the search bar and, together with quick-service mode and a
 * handed-in `OpenOrders`, on the pill. `StuckSales` and `HeaderClock` get no props, as they read
 * what they show themselves.
 */
import { useRoute } from '@react-navigation/core';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useNetworkStatus } from '@/core/backend';
import { useAppSelector } from '@/core/store';
import { AppIcon } from '@/resources/icons';
import { LogoMark } from '@/resources/mark';
import styles from './AppHeader.module.css';
import { HeaderClock } from './HeaderClock';
import { type OpenOrdersList, OpenOrdersPill } from './OpenOrdersPill';
import { hasSearch, SearchBar } from './SearchBar';
import { StuckSales } from './StuckSales';

interface AppHeaderProps {
  rightAccessory?: ReactNode;
  /** From the item screen: in quick-service mode a pill opens this list. */
  OpenOrders?: OpenOrdersList;
}

/** The top bar of the main screens. */
export function AppHeader({ rightAccessory, OpenOrders }: AppHeaderProps) {
  const { t } = useTranslation();
  // Names the screen that renders the header, so the header has to stay inside a navigator's
  // screen: `useRoute` throws elsewhere.
  const { name: routeName } = useRoute();
  const { isOnline } = useNetworkStatus();
  const isTesting = useAppSelector((state) => state.generalSetting.isEnabled_testingMode);
  // Not enough for the pill by itself: on `Transactions` the mode can be on and no pill appears.
  const isQuickService = useAppSelector((state) => state.generalSetting.isEnabled_quickServiceMode);
  return (
    <header className={styles.header}>
      <LogoMark width={40} height={40} />
      <div className={styles.group}>
        {isTesting && <span className={styles.testing}>{t('testingMode.badge')}</span>}
        {rightAccessory}
        {isQuickService && routeName === 'ItemScreen' && OpenOrders && <OpenOrdersPill List={OpenOrders} />}
        {!isOnline && (
          <AppIcon
            icon="GlobeOff"
            size={22}
            role="img"
            aria-label={t('network.noInternet')}
            className={styles.offline}
          />
        )}
        <StuckSales />
        <HeaderClock />
      </div>
      {hasSearch(routeName) && <SearchBar />}
    </header>
  );
}
