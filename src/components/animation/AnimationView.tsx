import type { AnimationItem } from 'lottie-web';
import { type CSSProperties, type Ref, useEffect, useEffectEvent, useRef } from 'react';
import type { LottieDocument } from '@/resources/animations';
import { useColorScheme } from '@/resources/theme';
import styles from './AnimationView.module.css';
import type { PlayerOptions, Presentation } from './player';
import { usePrefersStillness } from './usePrefersStillness';
import { watchSight } from './watchSight';

const LOTTIE_WEB_STYLE = { width: '100%', height: '100%' };

interface AnimationViewProps extends PlayerOptions {
  source: LottieDocument;
  /** Takes the place of `source` in the dark scheme. */
  darkSource?: LottieDocument;
  /** Of the box, which needs a size. The drawing is fitted into it. */
  style?: CSSProperties;
  /** Of the player inside the box. */
  webStyle?: CSSProperties;
  autoPlay?: boolean;
  loop?: boolean;
  speed?: number;
  /** Holds the player while there is one: not while the view is out of sight or shows its still. */
  ref?: Ref<AnimationItem>;
}

/** Plays one of the animations. It takes no touches, and rendering it again does not restart it. */
export function AnimationView(props: AnimationViewProps) {
  const {
    source: light,
    darkSource,
    style,
    webStyle,
    autoPlay = false,
    loop = false,
    speed = 1,
    ref,
    ...options
  } = props;
  const source = (useColorScheme() === 'dark' && darkSource) || light;
  const prefersStillness = usePrefersStillness();
  const stage = useRef<HTMLSpanElement>(null);

  const currentOptions = useEffectEvent(() => options);
  const onPlayer = useEffectEvent((player: AnimationItem | null) => {
    if (typeof ref === 'function') ref(player);
    else if (ref) ref.current = player;
  });

  useEffect(() => {
    const element = stage.current;
    if (!element) return;
    const playback = { source, autoPlay, loop, speed, prefersStillness, options: currentOptions(), onPlayer };
    let presentation: Promise<Presentation> | undefined;
    const stopWatching = watchSight(element, (isInSight) => {
      // Fetched only once a view has been laid out, so that the player is no part of the start.
      presentation ??= import('./player').then(({ present }) => present(element, playback));
      void presentation.then(({ setInSight }) => setInSight(isInSight));
    });
    return () => {
      stopWatching();
      void presentation?.then(({ end }) => end());
    };
  }, [source, autoPlay, loop, speed, prefersStillness]);

  return (
    <span aria-hidden="true" data-animation={source.nm} className={styles.box} style={style}>
      <span ref={stage} className={styles.stage} style={{ ...LOTTIE_WEB_STYLE, ...webStyle }} />
    </span>
  );
}
