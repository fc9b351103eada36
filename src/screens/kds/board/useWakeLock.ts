import { useEffect } from 'react';
import { onAppActiveChange } from '@/core/desktop';

/** Keeps the display on. The browser takes the lock back whenever the window is hidden. */
export function useWakeLock(): void {
  useEffect(() => {
    const request = () => navigator.wakeLock?.request('screen').catch(() => undefined);
    let lock = request();
    const stopListening = onAppActiveChange((isActive) => {
      if (isActive) lock = request();
    });
    return () => {
      stopListening();
      void lock?.then((held) => held?.release());
    };
  }, []);
}
