/*
 * Draws the bar of tabs from the list that the navigator passes in. Each tab carries its route
 * together with its focus and its two actions, and TabButton hands those actions to useLongPress,
 * so that one touch ends in either a press or a long press. The bar holds no state of its own.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useLongPress } from '@/components/gestures';
import { IS_LOW_MEMORY_DEVICE } from '@/core/memory';
import type { RouteDefinition, Tab } from '@/core/navigation';
import type { TextKey } from '@/resources/texts';
import styles from './AppTabBar.module.css';

/**
 * The title is a text key, not a text: it is translated at each render and so follows the
 * language.
 */
export interface TabRoute extends RouteDefinition {
  title: TextKey;
  icon: ReactNode;
}

/**
 * The translated title is also the accessible name, so the button can still be named if the
 * stylesheet hides the label. The focused tab gets no tooltip.
 */
function TabButton({ route, isFocused, press, longPress }: Tab<TabRoute>) {
  const { t } = useTranslation();
  return (
    <button
      type="button"
      className={styles.tab}
      aria-label={t(route.title)}
      title={isFocused ? undefined : t(route.title)}
      aria-current={isFocused && 'page'}
      {...useLongPress({ onPress: press, onLongPress: longPress })}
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
