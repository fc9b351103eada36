// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { useIsLandscape } from './useIsLandscape';

afterEach(() => vi.unstubAllGlobals());

test('landscape is a fact of the display, not of the window', () => {
  // It has to be an EventTarget, because the hook listens for "change" only on a screen that is
  // one. The stub is set before rendering, since the hook picks its screen when it subscribes.
  const display = Object.assign(new EventTarget(), { width: 1920, height: 1080 });
  vi.stubGlobal('screen', display);
  const { result } = renderHook(useIsLandscape);

  // The resize makes the hook read again, and 1920 by 1080 is still wider than high.
  vi.stubGlobal('innerWidth', 400);
  act(() => void window.dispatchEvent(new Event('resize')));
  expect(result.current).toBe(true);

  act(() => void Object.assign(display, { width: 1080, height: 1920 }).dispatchEvent(new Event('change')));
  expect(result.current).toBe(false);
});
