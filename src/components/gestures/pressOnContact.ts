import type { DOMAttributes } from 'react';

const isContact = (event: Event) =>
  'pointerType' in event && (event.pointerType === 'touch' || event.pointerType === 'pen');

/**
 * Handlers for a key of a pad: a finger presses it as it lands. The browser makes no click of a touch that slips a
 * little, nor of two that overlap, so quick typing would lose digits. Give the key `touch-action: none`.
 */
export function pressOnContact(onPress: () => void): DOMAttributes<HTMLElement> {
  return {
    onPointerDown: ({ nativeEvent }) => isContact(nativeEvent) && onPress(),
    onClick: ({ nativeEvent }) => isContact(nativeEvent) || onPress(),
  };
}
