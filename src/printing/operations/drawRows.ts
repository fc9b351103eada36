import type { DrawRows } from '../rules/labelField';
import { canvasPicture } from './canvasPicture';

/** In the page's own fonts, which have what a printer's lack. */
export const drawRows: DrawRows = (rows, size, width) => {
  try {
    return canvasPicture(width, rows.length * size, (context) => {
      context.font = `${size * 0.9}px sans-serif`;
      context.textBaseline = 'middle';
      for (const [index, row] of rows.entries()) context.fillText(row, 0, (index + 0.5) * size, width);
    });
  } catch {
    return undefined;
  }
};
