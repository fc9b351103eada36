import {
  NavigationProvider,
  type ParamListBase,
  type StackActionHelpers,
  type StackNavigationState,
  StackRouter,
  type StackRouterOptions,
  useNavigationBuilder,
} from '@react-navigation/core';
import { useEffect, useState } from 'react';
import { Freeze } from './Freeze';
import styles from './navigators.module.css';
import { findingScreensByName } from './routers';
import type { RouteDefinition } from './routes';
import { type ScreenOptions, screenElements } from './screenElements';

/** As long as the slide in the stylesheet. */
const SLIDE_MS = 400;

interface StackProps {
  /** The first one is where the stack starts. When the list changes, screens that are no longer in it are dropped. */
  routes: readonly RouteDefinition<string>[];
}

function useStackBuilder(routes: StackProps['routes']) {
  return useNavigationBuilder<
    StackNavigationState<ParamListBase>,
    StackRouterOptions,
    StackActionHelpers<ParamListBase>,
    ScreenOptions,
    Record<never, never>
  >(StackRouter, { children: screenElements(routes), UNSTABLE_router: findingScreensByName(routes) });
}

type Builder = ReturnType<typeof useStackBuilder>;
type Card = Builder['descriptors'][string];

/** The screen that was just popped, for as long as it slides out. */
function usePoppedCard({ state, descriptors }: Builder): Card | undefined {
  const top = descriptors[state.routes[state.index]?.key ?? ''];
  const [seen, setSeen] = useState<{ state: Builder['state']; top?: Card; popped?: Card }>({ state, top });

  if (seen.state.routes !== state.routes) {
    const before = seen.top?.route;
    const isBack = seen.state.routes.some(({ key }) => key === top?.route.key);
    // A screen whose route was taken away (by a sign-out, say) must not render again, not even on its way out.
    const wasPopped = isBack && before && !(before.key in descriptors) && state.routeNames.includes(before.name);
    setSeen({ state, top, popped: wasPopped ? seen.top : undefined });
  }

  useEffect(() => {
    if (!seen.popped) return;
    const timer = setTimeout(() => setSeen({ ...seen, popped: undefined }), SLIDE_MS);
    return () => clearTimeout(timer);
  }, [seen]);

  return seen.popped;
}

function CardView({ card, place, isFirst }: { card: Card; place: 'top' | 'covered' | 'popped'; isFirst: boolean }) {
  const { header: Header, staysLive } = card.options;
  return (
    <div className={styles.card} data-place={place} data-first={isFirst} inert={place !== 'top'}>
      <Freeze isHidden={place === 'covered' && !staysLive} afterMs={SLIDE_MS}>
        {Header && (
          <NavigationProvider route={card.route} navigation={card.navigation}>
            <Header />
          </NavigationProvider>
        )}
        <div className={styles.content}>{card.render()}</div>
      </Freeze>
    </div>
  );
}

function Cards({ builder }: { builder: Builder }) {
  const { state, descriptors } = builder;
  const popped = usePoppedCard(builder);
  const cards = state.routes.flatMap(({ key }) => descriptors[key] ?? []);

  return (
    <div className={styles.stack}>
      {[...cards, ...(popped ? [popped] : [])].map((card, index) => (
        <CardView
          key={card.route.key}
          card={card}
          place={card === popped ? 'popped' : index === state.index ? 'top' : 'covered'}
          isFirst={index === 0}
        />
      ))}
    </div>
  );
}

export function Stack({ routes }: StackProps) {
  const builder = useStackBuilder(routes);
  return (
    <builder.NavigationContent>
      <Cards builder={builder} />
    </builder.NavigationContent>
  );
}
