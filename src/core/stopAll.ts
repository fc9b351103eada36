/** One stop function out of several, for a worker that listens in more than one place. */
export function stopAll(...stops: (() => void)[]): () => void {
  return () => {
    for (const stop of stops) stop();
  };
}
