import { sumBy } from '@/core/numbers';
import { INVOICE_LINE_HEIGHT } from '../page';

// Sizes without a font at hand. The dashboard's designer guesses the same way, so both place things alike.

const WIDE_CHARACTER = /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe4f\uff00-\uff60\uffe0-\uffe6]/;

export function estimateTextWidth(text: string, size: number): number {
  return size * sumBy([...text], (character) => (WIDE_CHARACTER.test(character) ? 1 : 0.56));
}

export function estimateTextHeight(text: string, size: number, width: number): number {
  const wrapped = (line: string) => Math.max(1, Math.ceil(estimateTextWidth(line, size) / (0.9 * Math.max(width, 1))));
  return size * INVOICE_LINE_HEIGHT * sumBy(text.split('\n'), wrapped);
}
