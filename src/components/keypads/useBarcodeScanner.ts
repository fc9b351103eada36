import { useEffect, useEffectEvent } from 'react';
import { hasOpenDialog } from '../dialogs';
import { FASTEST_HAND_MS, isInTextField, SLOWEST_SCANNER_MS, watchKeyBursts } from './keyBursts';

const SHORTEST_CODE = 4;

interface Scanner {
  isEnabled: boolean;
  onCode: (code: string) => void;
  /** For a scan while a dialog is open. */
  onRefused: () => void;
}

/** Hears a scanner that types like a keyboard, unless a text field has the focus. */
export function useBarcodeScanner({ isEnabled, onCode, onRefused }: Scanner): void {
  const report = useEffectEvent(onCode);
  const refuse = useEffectEvent(onRefused);
  useEffect(() => {
    if (!isEnabled) return;
    let wasUnderDialog = false;
    return watchKeyBursts({
      pauseMs: SLOWEST_SCANNER_MS,
      takes(event) {
        const isTaken = event.key.length === 1 && !event.repeat && !isInTextField(event);
        // Asked at the keystroke: digits typed into a keypad are no code once their Enter has closed it.
        if (isTaken && hasOpenDialog()) wasUnderDialog = true;
        return isTaken;
      },
      onBurst({ keys, longestPauseMs }) {
        const isRefused = wasUnderDialog || hasOpenDialog();
        wasUnderDialog = false;
        if (keys.length < SHORTEST_CODE) return;
        if (!isRefused) report(keys.join('').trim());
        // A hand may have typed an amount.
        else if (longestPauseMs < FASTEST_HAND_MS) refuse();
      },
    });
  }, [isEnabled]);
}
