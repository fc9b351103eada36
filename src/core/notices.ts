import { createListeners } from './listeners';

export type AlertType = 'success' | 'info' | 'warn' | 'error';

export interface Notice {
  title: string;
  description?: string;
  /** What it is about. The next notice with this key takes its place, and `withdrawNotice` takes it back. */
  key?: string;
  alertType: AlertType;
  /** Milliseconds on screen, when the banner host's usual time does not suit. */
  duration?: number;
  /** Shown on a kitchen screen too. Cooks and guests hear no other news: those are a till's. */
  isForKitchens?: boolean;
  /** A dialog takes the banner's place: the next taps would land on something else than was meant. */
  stopsTaps?: boolean;
}

const listeners = createListeners<[Notice]>();
const withdrawals = createListeners<[key: string]>();

/** Tells the user something. Callable from anywhere; whoever draws it listens with `onNotice`. */
export function showNotice(notice: Notice): void {
  listeners.tell(notice);
}

/** Once staff have done what the notice asks for, or it no longer holds. */
export const withdrawNotice = withdrawals.tell;

/** For what may be done on any screen, or at another till: it is looked after at each change that `onChange` tells of. */
export function withdrawNoticeWhen(
  isDone: () => boolean,
  key: string,
  onChange: (listener: () => void) => () => void,
): void {
  const stop = onChange(() => {
    if (!isDone()) return;
    stop();
    withdrawNotice(key);
  });
}

/** Both return the function that stops listening. */
export const onNotice = listeners.add;
export const onNoticeWithdrawn = withdrawals.add;
