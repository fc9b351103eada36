import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isInTextField, watchHandTyping } from './keyBursts';
import { editOfKey, type KeyEdit, type NumpadType } from './keyedText';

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

    return watchHandTyping(takes, (key) => press(key));
  }, [element]);
}
