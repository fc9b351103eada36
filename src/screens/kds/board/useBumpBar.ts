import { useIsFocused } from '@react-navigation/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hasOpenDialog } from '@/components/dialogs';
import { watchHandTyping } from '@/components/keypads';
import { bumpBarCommand } from '@/kds/rules/board';
import type { KdsBoardCard } from '@/kds/rules/card';

interface BumpBarActions {
  bump(ticketId: string): void;
  recallLast(): void;
}

/** The keys of a bump bar or keyboard, while nothing stands before the board. Gives the selected card's id. */
export function useBumpBar(cards: readonly KdsBoardCard[], { bump, recallLast }: BumpBarActions): string | undefined {
  const isInFront = useIsFocused();
  const [index, setIndex] = useState(0);
  const selected = index < cards.length ? index : 0;
  const selectedId = cards[selected]?.ticketId;
  // Whoever has gone to a button with Tab means that button. A tapped one merely keeps the focus.
  const isTabbing = useRef(false);

  const takes = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'Tab') isTabbing.current = true;
    const command = bumpBarCommand(event.key, selected, cards.length);
    const isTyping = event.target instanceof Element && event.target.matches('input, textarea');
    if (isTyping || hasOpenDialog() || event.ctrlKey || event.altKey || event.metaKey) return false;
    // Other characters tell a scanner from a hand.
    if (!command) return event.key.length === 1;
    if (command === 'bump' && isTabbing.current) return false;
    isTabbing.current = false;
    event.preventDefault();
    event.stopPropagation();
    return !event.repeat;
  });

  const press = useEffectEvent((key: string) => {
    const command = bumpBarCommand(key, selected, cards.length);
    if (command === undefined) return;
    if (command === 'recall') recallLast();
    else if (command !== 'bump') setIndex(command.select);
    else if (selectedId) bump(selectedId);
  });

  useEffect(() => {
    if (!isInFront) return;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    window.addEventListener('keyup', (event) => void takes(event), options);
    window.addEventListener('pointerdown', () => Object.assign(isTabbing, { current: false }), options);
    const stopTyping = watchHandTyping(
      (event) => takes(event),
      (key) => press(key),
    );
    return () => {
      listening.abort();
      stopTyping();
    };
  }, [isInFront]);

  // Only a key scrolls, not a card that comes or goes.
  useEffect(() => {
    document.querySelector('article[aria-current=true]')?.scrollIntoView({ block: 'nearest' });
  }, [index]);

  return selectedId;
}
