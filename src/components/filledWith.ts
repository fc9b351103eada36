import type { CSSProperties } from 'react';

/** Relative luminances: up to the first, white text has 4.5:1; from the second on, a colour is light enough for dark text. */
const DEEP = 0.175;
const LIGHT = 0.45;

const IS_LIGHT = `clamp(0, (y - ${LIGHT}) * 1e6, 1)`;
const DIMMING = `max(min(1, ${DEEP} / y), ${IS_LIGHT})`;
const TEXT = `(1 - 0.98 * ${IS_LIGHT})`;

/**
 * A caller's colour as a background under readable text. A light colour gets dark text; any other gets white, and is
 * deepened as far as that needs. The browser does the sums, so `var(--success)` serves as well as "#49A84F".
 */
export function filledWith(color: string | undefined): CSSProperties | undefined {
  if (!color) return undefined;
  return {
    background: `color(from ${color} xyz calc(x * ${DIMMING}) calc(y * ${DIMMING}) calc(z * ${DIMMING}))`,
    color: `color(from ${color} xyz calc(0.9505 * ${TEXT}) calc(${TEXT}) calc(1.089 * ${TEXT}) / 1)`,
  };
}
