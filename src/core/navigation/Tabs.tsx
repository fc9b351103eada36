import {
  type ParamListBase,
  type TabActionHelpers,
  TabActions,
  type TabNavigationState,
  TabRouter,
  type TabRouterOptions,
  useNavigationBuilder,
} from '@react-navigation/core';
import { type ReactNode, startTransition, useEffect, useState } from 'react';
import { runWhenIdle } from '../idle';
import { Freeze } from './Freeze';
import styles from './navigators.module.css';
import { useFindingScreensByName } from './routers';
import type { RouteDefinition } from './routes';
import { type ScreenOptions, screenElements } from './screenElements';

/** As long as the shift in the stylesheet. */
const SHIFT_MS = 150;

type TabEvents = {
  tabPress: { data: undefined; canPreventDefault: true };
  tabLongPress: { data: undefined };
};

export interface Tab<Route> {
  route: Route;
  isFocused: boolean;
  /** Emits "tabPress", and opens the tab unless a listener prevents it. */
  press(): void;
  longPress(): void;
}

interface TabsProps<Route> {
  routes: readonly Route[];
  tabBar(tabs: Tab<Route>[]): ReactNode;
  isAnimated: boolean;
  /** Default: the first. */
  initialRouteName?: string;
  /** With "none", going back never changes the tab. */
  backBehavior?: 'history' | 'none';
  /** Mounts out of sight as soon as there is time, so that its first visit is as quick as the others. */
  preloadedRouteName?: string;
  /** For tabs that change places all day: a hidden one is not styled and laid out anew when it comes back. */
  keepsLayout?: boolean;
}

interface SceneProps {
  /** -1 to the left of the focused tab, 0 for the focused one, 1 to its right. */
  side: number;
  isPreloaded: boolean;
  keepsLayout?: boolean;
  children: ReactNode;
}

function Scene({ side, isPreloaded, keepsLayout, children }: SceneProps) {
  const isHidden = side !== 0;
  const [isMounted, setMounted] = useState(false);
  if (!isHidden && !isMounted) setMounted(true);

  useEffect(() => {
    if (isPreloaded) return runWhenIdle(() => startTransition(() => setMounted(true))).cancel;
  }, [isPreloaded]);

  return (
    <div
      className={keepsLayout ? styles.keptScene : styles.scene}
      data-side={side}
      aria-hidden={isHidden}
      inert={isHidden && !keepsLayout}
    >
      {isMounted && (
        <Freeze isHidden={isHidden} afterMs={SHIFT_MS} keepsLayout={keepsLayout}>
          <div className={styles.content}>{children}</div>
        </Freeze>
      )}
    </div>
  );
}

/** Tabs mount at their first visit, keep their state from then on, and go back through the visits. */
export function Tabs<Route extends RouteDefinition<string>>(props: TabsProps<Route>) {
  const {
    routes,
    tabBar,
    isAnimated,
    initialRouteName,
    preloadedRouteName,
    keepsLayout,
    backBehavior = 'history',
  } = props;
  const { state, descriptors, navigation, NavigationContent } = useNavigationBuilder<
    TabNavigationState<ParamListBase>,
    TabRouterOptions,
    TabActionHelpers<ParamListBase>,
    ScreenOptions,
    TabEvents
  >(TabRouter, {
    children: screenElements(routes),
    initialRouteName,
    backBehavior,
    UNSTABLE_router: useFindingScreensByName(routes),
  });

  const focusedKey = state.routes[state.index]?.key;

  const tabs = routes.map((route): Tab<Route> => {
    const target = state.routes.find(({ name }) => name === route.name)?.key;
    const isFocused = target === focusedKey;
    return {
      route,
      isFocused,
      press() {
        const { defaultPrevented } = navigation.emit({ type: 'tabPress', target, canPreventDefault: true });
        if (!isFocused && !defaultPrevented) navigation.dispatch(TabActions.jumpTo(route.name));
      },
      longPress: () => void navigation.emit({ type: 'tabLongPress', target }),
    };
  });

  return (
    <NavigationContent>
      <div className={styles.tabs}>
        <div className={styles.scenes} data-animated={isAnimated}>
          {state.routes.map(({ key, name }, index) => (
            <Scene
              key={key}
              side={Math.sign(index - state.index)}
              isPreloaded={name === preloadedRouteName}
              keepsLayout={keepsLayout}
            >
              {descriptors[key]?.render()}
            </Scene>
          ))}
        </div>
        {tabBar(tabs)}
      </div>
    </NavigationContent>
  );
}
