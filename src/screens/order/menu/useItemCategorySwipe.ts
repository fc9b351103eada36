import { useDrag } from '@use-gesture/react';
import { useRef } from 'react';
import { swallowRelease } from '@/components/gestures';
import { CATEGORY_SWIPE_ENABLED } from '@/core/memory';
import { useCategoryBar } from '@/ordering/hooks/useCategoryBar';
import { isSwipeLongEnough, swipeOffset, swipeTarget } from '@/ordering/rules/categoryBar';

/** Up to here a movement may still be a tap, or the start of scrolling. */
const SLACK = 10;
const SPRING_BACK = 'translate 180ms var(--ease), opacity 180ms';

/**
 * Gives the ref for the element around a list, which a sideways swipe then moves, without rendering. What scrolls in it
 * needs `touch-action: pan-y`.
 */
export function useItemCategorySwipe({ enabled = true } = {}) {
  const { entries, selectedId, isSearching, select } = useCategoryBar();
  const list = useRef<HTMLDivElement>(null);

  useDrag(
    ({ first, last, movement: [travel], event }) => {
      const style = list.current?.style;
      if (!style) return;
      // The tile under the finger must not be sold.
      if (first) swallowRelease();
      const target = swipeTarget(entries, selectedId, travel);
      const counts = last && event.type !== 'pointercancel' && isSwipeLongEnough(travel, window.innerWidth);
      style.transition = last && !(counts && target) ? SPRING_BACK : 'none';
      style.translate = last ? '' : `${swipeOffset(travel, target !== undefined)}px`;
      style.opacity = !last && target ? '0.96' : '';
      if (counts && target) select(target);
    },
    {
      target: list,
      enabled: enabled && CATEGORY_SWIPE_ENABLED && !isSearching && entries.length > 1,
      axis: 'x',
      axisThreshold: { mouse: SLACK, touch: SLACK, pen: SLACK },
      pointer: { capture: false, keys: false },
    },
  );
  return list;
}
