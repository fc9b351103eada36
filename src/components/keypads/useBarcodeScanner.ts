import { useEffect, useEffectEvent } from 'react';
import { hasOpenDialog } from '../dialogs';
import { isInTextField, watchKeyBursts } from './keyBursts';

const PAUSE_MS = 150;
const SHORTEST_CODE = 4;

/** Hears a scanner that types like a keyboard, unless a text field has the focus. Under a dialog a scan does nothing. */
export function useBarcodeScanner(isEnabled: boolean, onCode: (code: string) => void): void {
  const report = useEffectEvent(onCode);
  useEffect(() => {
    if (!isEnabled) return;
    let wasUnderDialog = false;
    return watchKeyBursts({
      pauseMs: PAUSE_MS,
      takes(event) {
        const isTaken = event.key.length === 1 && !event.repeat && !isInTextField(event);
        // Asked at the keystroke: digits typed into a keypad are no code once their Enter has closed it.
        if (isTaken && hasOpenDialog()) wasUnderDialog = true;
        return isTaken;
      },
      onBurst({ keys }) {
        if (keys.length >= SHORTEST_CODE && !wasUnderDialog && !hasOpenDialog()) report(keys.join('').trim());
        wasUnderDialog = false;
      },
    });
  }, [isEnabled]);
}
