import { createListeners } from './listeners';

export type AlertType = 'success' | 'info' | 'warn' | 'error';

export interface Notice {
  title: string;
  description?: string;
  alertType: AlertType;
  /** Milliseconds on screen, when the banner host's usual time does not suit. */
  duration?: number;
}

const listeners = createListeners<[Notice]>();

/** Tells the user something in a banner. Callable from anywhere; whoever draws banners listens with `onNotice`. */
export function showNotice(notice: Notice): void {
  listeners.tell(notice);
}

/** Returns the function that stops listening. */
export const onNotice = listeners.add;
