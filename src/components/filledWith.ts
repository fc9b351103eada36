import type { CSSProperties } from 'react';

/** A caller's colour as a background, under white text, or dark grey where the colour is too light for white. */
export function filledWith(color: string | undefined): CSSProperties | undefined {
  if (!color) return undefined;
  return { background: color, color: `oklch(from ${color} clamp(0.38, (0.76 - l) * 1000, 1) 0 0 / 1)` };
}
