import type { DOMAttributes } from 'react';
import { mayBeSecondTap } from './swallowSecondTap';

/** Keys that came up under a finger a moment ago. Their press waits for its click, which a double tap does not get. */
const awaitingClick = new WeakSet<Element>();

const isContact = (event: Event) =>
  'pointerType' in event && (event.pointerType === 'touch' || event.pointerType === 'pen');

/**
 * Handlers for a key of a pad: a finger presses it as it lands. The browser makes no click of a touch that slips a
 * little, nor of two that overlap, so quick typing would lose digits. Give the key `touch-action: none`.
 */
export function pressOnContact(onPress: () => void): DOMAttributes<HTMLElement> {
  return {
    onPointerDown({ nativeEvent, currentTarget: key }) {
      awaitingClick.delete(key);
      if (!isContact(nativeEvent)) return;
      if (mayBeSecondTap(nativeEvent)) awaitingClick.add(key);
      else onPress();
    },
    onClick({ nativeEvent, currentTarget: key }) {
      if (awaitingClick.delete(key) || !isContact(nativeEvent)) onPress();
    },
  };
}
