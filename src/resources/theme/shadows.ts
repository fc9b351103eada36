import type { CSSProperties } from 'react';

/**
 * Cards and buttons are flat: only what floats casts a shadow (`--shadow-menu`, `--shadow-dialog`).
 * @public
 */
export const shadowStyles: Record<'default' | 'lighter' | 'button', CSSProperties> = {
  default: {},
  lighter: {},
  button: {},
};
