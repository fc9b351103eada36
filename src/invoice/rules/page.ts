// Lengths are points, from the top left corner of an A4 page.

export const A4_PAGE_WIDTH_PT = 595.28;
export const A4_PAGE_HEIGHT_PT = 841.89;
export const INVOICE_MARGIN = 40;
export const INVOICE_CONTENT_WIDTH = 515;
/** The lowest that content may reach. */
export const INVOICE_PAGE_BREAK_Y = 801.89;
/** The same for the closing words, if that spares them a page of their own. */
export const INVOICE_TAIL_BREAK_Y = 824;
export const INVOICE_FOOTER_Y = 811.89;
/** As a multiple of the font size. */
export const INVOICE_LINE_HEIGHT = 1.2;

export const INVOICE_TEXT_COLOR = '#18181b';
export const INVOICE_MUTED_COLOR = '#52525b';
export const INVOICE_FAINT_COLOR = '#71717a';
export const INVOICE_RULE_COLOR = '#e4e4e7';
export const INVOICE_ACCENT_COLOR = '#0f766e';

export type Align = 'left' | 'center' | 'right';

/** The part of the spare width that lies to the left. */
export const ALIGN_SHARE: Record<Align, number> = { left: 0, center: 0.5, right: 1 };

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** The six-digit form. An empty fallback means that nothing is drawn. */
export function normalizeHexColor(value: string, fallback: string): string {
  const color = value.trim();
  if (/^#[0-9a-f]{6}$/i.test(color)) return color;
  return /^#[0-9a-f]{3}$/i.test(color) ? color.replace(/[^#]/g, '$&$&') : fallback;
}

/** The largest size of the picture's proportions that the box holds. */
export function fitInto(picture: Size, box: Size): Size {
  const scale = Math.min(box.width / picture.width, box.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}
