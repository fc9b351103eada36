interface Listeners<Args extends unknown[] = []> {
  /** Returns the function that stops listening. */
  add(listener: (...args: Args) => void): () => void;
  /** Calls those that listen at this moment, in the order in which they came. */
  tell(...args: Args): void;
  isEmpty(): boolean;
  clear(): void;
}

/** Its functions need no `this`, so `add` can be handed on as a `subscribe`. */
export function createListeners<Args extends unknown[] = []>(): Listeners<Args> {
  const listeners = new Set<(...args: Args) => void>();
  return {
    add(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell(...args) {
      for (const listener of [...listeners]) listener(...args);
    },
    isEmpty: () => listeners.size === 0,
    clear: () => listeners.clear(),
  };
}
