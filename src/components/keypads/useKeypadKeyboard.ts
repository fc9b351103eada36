import { type RefObject, useEffect, useEffectEvent } from 'react';
import { flushSync } from 'react-dom';
import { FASTEST_HAND_MS, isInTextField, watchKeyBursts } from './keyBursts';
import { editOfKey, type KeyEdit, type NumpadType } from './keyedText';

/** A hand may roll over two keys in that time, but not over three. */
const SHORTEST_SCAN = 3;

interface Keypad {
  type: NumpadType;
  setState: (edit: KeyEdit) => void;
  onConfirm: () => void;
}

/** Lets a keyboard work the pad in `element`, but never a scanner: a barcode must not become a price. */
export function useKeypadKeyboard(element: RefObject<HTMLElement | null>, { type, setState, onConfirm }: Keypad): void {
  const press = useEffectEvent((key: string) => {
    const edit = editOfKey(key, type);
    if (edit) setState(edit);
    else if (key === 'Enter') onConfirm();
  });

  useEffect(() => {
    function takes(event: KeyboardEvent): boolean {
      const { key, repeat } = event;
      const focused = event.target instanceof Element ? event.target : undefined;
      const dialog = focused?.closest('[role=dialog]');
      const isCovered = !element.current?.checkVisibility() || (dialog && !dialog.contains(element.current));
      if (isCovered || repeat || isInTextField(event)) return false;
      if (key !== 'Enter') return key.length === 1 || key === 'Backspace' || key === 'Delete';
      // A button that was reached with Tab keeps its Enter.
      return !focused?.matches('button');
    }

    return watchKeyBursts({
      // Only the next key tells a finger from a scanner, so each one waits this long.
      pauseMs: FASTEST_HAND_MS,
      takes,
      onBurst({ keys, closedBy }) {
        const pressed = closedBy ? [...keys, closedBy] : keys;
        if (pressed.length >= SHORTEST_SCAN) return;
        // One by one, so that an Enter confirms the digit before it too.
        for (const key of pressed) flushSync(() => press(key));
      },
    });
  }, [element]);
}
