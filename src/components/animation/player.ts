import type { AnimationConfig, AnimationItem } from 'lottie-web';
// The light build: the full one evaluates expressions, which the page's content policy forbids.
import lottie from 'lottie-web/build/player/lottie_light';
import type { LottieDocument } from '@/resources/animations';
import { createTurns, type Performer, type Turns } from './turns';

/** A menu without photos shows one drawing on every card. A few of them move at a time, in turns. */
const PLAYERS_PER_DOCUMENT = 3;
/** While anything in a large grid moves, the browser works through the whole grid at every frame. */
const REST_BETWEEN_TURNS_MS = 8000;

export type PlayerOptions = Pick<AnimationConfig, 'initialSegment' | 'name' | 'rendererSettings'>;

interface Playback {
  source: LottieDocument;
  autoPlay: boolean;
  loop: boolean;
  speed: number;
  options: PlayerOptions;
  prefersStillness: boolean;
  onPlayer(player: AnimationItem | null): void;
}

export interface Presentation {
  setInSight(isInSight: boolean): void;
  end(): void;
}

const shared = new WeakMap<LottieDocument, { turns: Turns; stillUrl?: string }>();

function sharedBy(source: LottieDocument) {
  const found = shared.get(source) ?? { turns: createTurns(PLAYERS_PER_DOCUMENT, REST_BETWEEN_TURNS_MS) };
  shared.set(source, found);
  return found;
}

/** A player rewrites its document in place. Unlike `structuredClone`, this copy also parts what figures share. */
const createPlayer = (source: LottieDocument, config: AnimationConfig) =>
  lottie.loadAnimation({ ...config, animationData: JSON.parse(JSON.stringify(source)) });

function drawStill(source: LottieDocument): string {
  const container = document.createElement('div');
  const player = createPlayer(source, { container, autoplay: false });
  player.goToAndStop(source.markers[0].tm - source.ip, true);
  const markup = container.innerHTML;
  player.destroy();
  return `data:image/svg+xml,${encodeURIComponent(markup)}`;
}

function stillOf(source: LottieDocument): HTMLImageElement {
  const known = sharedBy(source);
  known.stillUrl ??= drawStill(source);
  return Object.assign(new Image(), { src: known.stillUrl, alt: '' });
}

/** Fills the stage with a player while it is in sight and has its turn, and with a still otherwise. */
export function present(stage: HTMLElement, playback: Playback): Presentation {
  const { source, autoPlay, loop, speed, options, prefersStillness, onPlayer } = playback;
  const { turns } = sharedBy(source);
  let player: AnimationItem | undefined;
  const showStill = () => stage.replaceChildren(stillOf(source));

  const performer: Performer = {
    start() {
      stage.replaceChildren();
      player = createPlayer(source, { ...options, container: stage, autoplay: autoPlay, loop });
      player.setSpeed(speed);
      // Not from within the player's own frame, which goes on after this event.
      player.addEventListener('loopComplete', () => queueMicrotask(() => turns.giveWay(performer)));
      onPlayer(player);
    },
    stop() {
      onPlayer(null);
      player?.destroy();
      showStill();
    },
  };

  return {
    setInSight(isInSight) {
      if (isInSight && !prefersStillness) turns.join(performer);
      else turns.leave(performer);
      if (!stage.hasChildNodes()) showStill();
    },
    end() {
      turns.leave(performer);
      stage.replaceChildren();
    },
  };
}
