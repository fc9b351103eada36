import { useCallback } from 'react';

/** Gives a listener the progress now and at every frame, until the function it returns is called. */
type LoopProgress = (listener: (progress: number) => void) => () => void;

/** Runs from 0 to 1 in `duration` milliseconds, again and again, without rendering. It rests at 0 while not active. */
export function useLoopProgress(duration: number, active: boolean): LoopProgress {
  return useCallback(
    (listener) => {
      listener(0);
      if (!active) return () => {};
      let start: number | undefined;
      let frame = requestAnimationFrame(function advance(now) {
        start ??= now;
        frame = requestAnimationFrame(advance);
        listener(((now - start) / duration) % 1);
      });
      return () => cancelAnimationFrame(frame);
    },
    [duration, active],
  );
}
