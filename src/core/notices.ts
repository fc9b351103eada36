export type AlertType = 'success' | 'info' | 'warn' | 'error';

export interface Notice {
  title: string;
  description?: string;
  alertType: AlertType;
  /** Milliseconds on screen, when the banner host's usual time does not suit. */
  duration?: number;
}

const listeners = new Set<(notice: Notice) => void>();

/** Tells the user something in a banner. Callable from anywhere; whoever draws banners listens with `onNotice`. */
export function showNotice(notice: Notice): void {
  for (const listener of [...listeners]) listener(notice);
}

/** Returns the function that stops listening. */
export function onNotice(listener: (notice: Notice) => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
