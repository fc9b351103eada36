/*
 * Draws the bar of tabs and turns pointer events into presses and long presses. The bar spreads
 * each tab into a button, which gets its route, its focus and both callbacks that way. A button
 * keeps nothing but the timer of a hold, in a ref, so that it outlasts a render without causing
 * one.
 */
import { type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextKey } from '@/resources/texts';
import { IS_LOW_MEMORY_DEVICE } from '../memory';
import type { RouteDefinition, Tab } from '../navigation';
import styles from './AppTabBar.module.css';

const LONG_PRESS_MS = 500;

export interface TabRoute extends RouteDefinition {
  title: TextKey;
  icon: ReactNode;
}

function TabButton({ route, isFocused, press, longPress }: Tab<TabRoute>) {
  const { t } = useTranslation();
  const hold = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Runs on lifting and on sliding off alike; clearing a timer that has fired or was never set
  // does nothing.
  const release = () => clearTimeout(hold.current);
  return (
    <button
      type="button"
      className={styles.tab}
      aria-label={t(route.title)}
      title={isFocused ? undefined : t(route.title)}
      aria-current={isFocused && 'page'}
      onClick={press}
      onPointerDown={() => {
        hold.current = setTimeout(longPress, LONG_PRESS_MS);
      }}
      onPointerUp={release}
      onPointerLeave={release}
    >
      <span className={styles.badge}>{route.icon}</span>
      <span className={styles.label}>{t(route.title)}</span>
    </button>
  );
}

export function AppTabBar({ tabs }: { tabs: Tab<TabRoute>[] }) {
  return (
    <nav className={styles.bar} data-animated={!IS_LOW_MEMORY_DEVICE}>
      {tabs.map((tab) => (
        <TabButton key={tab.route.name} {...tab} />
      ))}
    </nav>
  );
}
