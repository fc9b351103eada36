import { type ComponentProps, type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { IS_LOW_MEMORY_DEVICE } from '@/core/memory';
import type { RouteDefinition, Tab } from '@/core/navigation';
import type { TextKey } from '@/resources/texts';
import styles from './AppTabBar.module.css';

const LONG_PRESS_MS = 500;

export interface TabRoute extends RouteDefinition {
  title: TextKey;
  icon: ReactNode;
}

/** Handlers for a button on which holding takes the place of the press. */
function usePressOrHold(press: () => void, hold: () => void): ComponentProps<'button'> {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wasHeld = useRef(false);
  const release = () => clearTimeout(timer.current);
  return {
    onPointerDown() {
      wasHeld.current = false;
      timer.current = setTimeout(() => {
        wasHeld.current = true;
        hold();
      }, LONG_PRESS_MS);
    },
    onPointerUp: release,
    onPointerLeave: release,
    onClick({ detail }) {
      const isByKeyboard = detail === 0;
      if (isByKeyboard || !wasHeld.current) press();
    },
  };
}

function TabButton({ route, isFocused, press, longPress }: Tab<TabRoute>) {
  const { t } = useTranslation();
  const handlers = usePressOrHold(press, longPress);
  return (
    <button
      type="button"
      className={styles.tab}
      aria-label={t(route.title)}
      title={isFocused ? undefined : t(route.title)}
      aria-current={isFocused && 'page'}
      {...handlers}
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
