/** The two handles of a timing curve, as in CSS's `cubic-bezier()`. */
const EASINGS = {
  smooth: [0.45, 0, 0.55, 1],
  linear: [0, 0, 1, 1],
  /** Starts fast and comes to rest. */
  out: [0.2, 0.7, 0.35, 1],
  /** Gathers speed, like something that falls. */
  in: [0.5, 0, 0.85, 0.5],
} as const;

/** The easing says how the value arrives; "smooth" unless named. */
export type Key<T> = readonly [frame: number, value: T, easing?: keyof typeof EASINGS];

/** A value over time. It stands still before its first key and after its last. */
export class Motion<T> {
  constructor(readonly keys: readonly Key<T>[]) {}
}

export type Animated<T> = T | Motion<T>;

export const keys = <T>(...all: Key<T>[]) => new Motion(all);

/** For what a formula describes better than a few keys: its value at every frame from the first to the last. */
export function sampled<T>(first: number, last: number, valueAt: (share: number) => T): Motion<T> {
  const frames = last - first;
  return new Motion(
    Array.from({ length: frames + 1 }, (_, step): Key<T> => [first + step, valueAt(step / frames), 'linear']),
  );
}

/** A Lottie property, its keys moved by `inPoint` frames. */
export function property<T>(animated: Animated<T>, inPoint: number, write: (value: T) => unknown = (value) => value) {
  if (!(animated instanceof Motion)) return { a: 0, k: write(animated) };
  const k = animated.keys.map(([frame, value], index) => {
    const [x1, y1, x2, y2] = EASINGS[animated.keys[index + 1]?.[2] ?? 'smooth'];
    return { t: inPoint + frame, s: [write(value)].flat(), o: { x: x1, y: y1 }, i: { x: x2, y: y2 } };
  });
  return { a: 1, k };
}
