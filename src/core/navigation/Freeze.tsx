import { type ReactNode, Suspense, use, useEffect, useState } from 'react';

// biome-ignore lint/suspicious/noThenProperty: a real promise would keep for good the listeners of each freezing
const NEVER: PromiseLike<never> = { then: () => NEVER };

function Suspender({ isFrozen, children }: { isFrozen: boolean; children: ReactNode }) {
  if (isFrozen) use(NEVER);
  return children;
}

/** Stands after the suspended content, which React has just given `display: none`, and takes that back. */
function restoreDisplay(marker: HTMLElement | null): void {
  const content = marker?.previousElementSibling;
  if (content instanceof HTMLElement) content.style.removeProperty('display');
}

interface FreezeProps {
  isHidden: boolean;
  /** How long the content stays in sight while it moves away. */
  afterMs: number;
  /** The content, a single element, stays styled and laid out. Hiding it is then up to the caller. */
  keepsLayout?: boolean;
  children: ReactNode;
}

/**
 * Stops hidden content from rendering while its state, timers and listeners live on. A suspended boundary does
 * exactly that; `Activity` would stop the effects too. The content renders once more first, and so learns of its blur.
 */
export function Freeze({ isHidden, afterMs, keepsLayout, children }: FreezeProps) {
  const [isOutOfSight, setOutOfSight] = useState(false);

  useEffect(() => {
    if (!isHidden) return;
    const timer = setTimeout(() => setOutOfSight(true), afterMs);
    return () => {
      clearTimeout(timer);
      setOutOfSight(false);
    };
  }, [isHidden, afterMs]);

  return (
    <Suspense fallback={keepsLayout && <span ref={restoreDisplay} hidden />}>
      <Suspender isFrozen={isHidden && isOutOfSight}>{children}</Suspender>
    </Suspense>
  );
}
