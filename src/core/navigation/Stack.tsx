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
import { useFindingScreensByName } from './routers';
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
  >(StackRouter, { children: screenElements(routes), UNSTABLE_router: useFindingScreensByName(routes) });
}

type Builder = ReturnType<typeof useStackBuilder>;
type Card = Builder['descriptors'][string];

interface PlacedCard {
  card: Card;
  place: 'top' | 'covered' | 'popped' | 'replaced';
  /** With no screen to slide over, it fades in. */
  isFirst: boolean;
}

/** The screen that was just taken off the top, for as long as it slides away. */
function useLeavingCard({ state, descriptors }: Builder): PlacedCard | undefined {
  const top = descriptors[state.routes[state.index]?.key ?? ''];
  const [seen, setSeen] = useState<{ state: Builder['state']; top?: Card; leaving?: PlacedCard }>({ state, top });

  if (seen.state.routes !== state.routes) {
    const card = seen.top;
    // A screen whose route was taken away (by a sign-out, say) must not render again, not even on its way out.
    const hasLeft = card && !(card.route.key in descriptors) && state.routeNames.includes(card.route.name);
    const place = seen.state.routes.some(({ key }) => key === top?.route.key) ? 'popped' : 'replaced';
    setSeen({ state, top, leaving: hasLeft ? { card, place, isFirst: false } : undefined });
  }

  useEffect(() => {
    if (!seen.leaving) return;
    const timer = setTimeout(() => setSeen({ ...seen, leaving: undefined }), SLIDE_MS);
    return () => clearTimeout(timer);
  }, [seen]);

  return seen.leaving;
}

function CardView({ card, place, isFirst }: PlacedCard) {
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
  const leaving = useLeavingCard(builder);
  const isReplacing = leaving?.place === 'replaced';
  const cards = state.routes.flatMap(({ key }, index): PlacedCard[] => {
    const card = descriptors[key];
    return card
      ? [{ card, place: index === state.index ? 'top' : 'covered', isFirst: index === 0 && !isReplacing }]
      : [];
  });
  // A popped screen slides off the one it uncovers; a replaced one lies under the one that slides in.
  if (leaving) cards.splice(isReplacing ? -1 : cards.length, 0, leaving);

  return (
    <div className={styles.stack}>
      {cards.map((placed) => (
        <CardView key={placed.card.route.key} {...placed} />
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
