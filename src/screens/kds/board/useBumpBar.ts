import { useIsFocused } from '@react-navigation/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hasOpenDialog } from '@/components/dialogs';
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

  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'Tab') isTabbing.current = true;
    const command = bumpBarCommand(event.key, selected, cards.length);
    const isTyping = event.target instanceof Element && event.target.matches('input, textarea');
    if (!command || isTyping || hasOpenDialog() || event.ctrlKey || event.altKey || event.metaKey) return;
    if (command === 'bump' && isTabbing.current) return;
    isTabbing.current = false;
    event.preventDefault();
    event.stopPropagation();
    if (event.type === 'keyup' || event.repeat) return;

    if (command === 'recall') recallLast();
    else if (command !== 'bump') setIndex(command.select);
    else if (selectedId) bump(selectedId);
  });

  useEffect(() => {
    if (!isInFront) return;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    for (const type of ['keydown', 'keyup'] as const) window.addEventListener(type, (event) => onKey(event), options);
    window.addEventListener('pointerdown', () => Object.assign(isTabbing, { current: false }), options);
    return () => listening.abort();
  }, [isInFront]);

  // Only a key scrolls, not a card that comes or goes.
  useEffect(() => {
    document.querySelector('article[aria-current=true]')?.scrollIntoView({ block: 'nearest' });
  }, [index]);

  return selectedId;
}
