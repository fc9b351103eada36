import { useLayoutEffect, useRef } from 'react';

/** From the look that aims a finger to its tap. */
const AIM_MS = 500;

/** For a place that shows one thing and then another, named by `shown`: a tap that was meant for the last does nothing. */
export function useSteadyPress(shown: string | undefined, onPress: () => void): () => void {
  const aimedAt = useRef<string>(undefined);
  // Layout effects run again when a hidden screen comes back. It catches up before it is seen, so that moves nothing.
  useLayoutEffect(() => {
    aimedAt.current = undefined;
  }, []);
  useLayoutEffect(() => {
    const settle = () => {
      aimedAt.current = shown;
    };
    const timer = setTimeout(settle, aimedAt.current === undefined ? 0 : AIM_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return () => {
    if ((aimedAt.current ?? shown) === shown) onPress();
  };
}
