import { useEffect, useEffectEvent } from 'react';
import { hasOpenDialog } from '../dialogs';
import { FASTEST_HAND_MS, isInTextField, SLOWEST_SCANNER_MS, watchKeyBursts } from './keyBursts';

const SHORTEST_CODE = 4;

interface Scanner {
  isEnabled: boolean;
  /** Whether the screen that takes the codes is in front. */
  isInFront: boolean;
  onCode: (code: string) => void;
  /** For a scan over another screen, or while a dialog is open. */
  onRefused: () => void;
}

/** Hears a scanner that types like a keyboard, unless a text field has the focus. */
export function useBarcodeScanner({ isEnabled, isInFront, onCode, onRefused }: Scanner): void {
  const report = useEffectEvent(onCode);
  const refuse = useEffectEvent(onRefused);
  const isCovered = useEffectEvent(() => !isInFront || hasOpenDialog());
  useEffect(() => {
    if (!isEnabled) return;
    let wasCovered = false;
    return watchKeyBursts({
      pauseMs: SLOWEST_SCANNER_MS,
      takes(event) {
        const isTaken = event.key.length === 1 && !event.repeat && !isInTextField(event);
        // Asked at the keystroke: digits typed into a keypad are no code once their Enter has closed it.
        if (isTaken && isCovered()) wasCovered = true;
        return isTaken;
      },
      // A PIN pad there waits for its Enter.
      endsAt: () => !isCovered(),
      onBurst({ keys, longestPauseMs }) {
        const isRefused = wasCovered || isCovered();
        wasCovered = false;
        if (keys.length < SHORTEST_CODE) return;
        if (!isRefused) report(keys.join('').trim());
        // A hand may have typed an amount.
        else if (longestPauseMs < FASTEST_HAND_MS) refuse();
      },
    });
  }, [isEnabled]);
}
