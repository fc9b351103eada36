/*
 * Puts one scene of animations on the page at a time, on demand, through the global `show`. A
 * scene picks an entry of `CONTENTS`, which is drawn in strict mode inside `Freeze`. The views
 * hand their players to a shared ref, which gathers them in the global `players` for the caller to
 * look at once `show` has returned.
 */
import '../../renderer/styles';
import type { AnimationItem } from 'lottie-web';
import { type ReactNode, StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { AnimatedMonitorCog, AnimationView } from '@/components/animation';
import { Freeze } from '@/core/navigation/Freeze';
import * as catalogue from '@/resources/animations';

export interface Scene {
  content: keyof typeof CONTENTS;
  isHidden?: boolean;
  animate?: boolean;
}

declare global {
  function show(scene: Scene): void;
  /** Every player that a view was ever given. */
  var players: AnimationItem[];
}

globalThis.players = [];
const played = {
  style: { width: 100, height: 100 },
  autoPlay: true,
  // The ref skips null and takes nothing out, so `players` still holds the players of views that
  // are gone. `void` drops the array length that `push` returns.
  ref: (player: AnimationItem | null) => void (player && players.push(player)),
};
const placeholder = {
  source: catalogue.ITEM_PLACEHOLDER_LOTTIE_LIGHT,
  darkSource: catalogue.ITEM_PLACEHOLDER_LOTTIE_DARK,
};
const CARDS = Array.from({ length: 400 }, (_, card) => card);

const CONTENTS = {
  nothing: () => null,
  catalogue: () =>
    Object.entries(catalogue).map(([name, source]) => <AnimationView key={name} source={source} {...played} loop />),
  grid: () => CARDS.map((card) => <AnimationView key={card} {...placeholder} {...played} speed={0.01} loop />),
  card: () => (
    <button type="button">
      <AnimationView {...placeholder} {...played} loop />
    </button>
  ),
  bump: () => <AnimationView source={catalogue.CART_BUMP_LOTTIE_LIGHT} {...played} speed={2} />,
  icon: (animate?: boolean) => <AnimatedMonitorCog animate={animate} />,
} satisfies Record<string, (animate?: boolean) => ReactNode>;

const root = createRoot(document.getElementById('root')!);

// `flushSync` puts the scene into the DOM before `show` returns. The key on `main` builds new
// views for other contents, while a change of `isHidden` or `animate` alone keeps them.
globalThis.show = ({ content, isHidden = false, animate }) =>
  flushSync(() =>
    root.render(
      <StrictMode>
        <Freeze isHidden={isHidden} afterMs={0}>
          <main key={content} style={{ display: 'flex', flexWrap: 'wrap', alignContent: 'start', overflowY: 'auto' }}>
            {CONTENTS[content](animate)}
          </main>
        </Freeze>
      </StrictMode>,
    ),
  );
