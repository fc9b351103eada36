import type { DrawRows } from '../rules/labelField';

/** In the page's own fonts, which have what a printer's lack. */
export const drawRows: DrawRows = (rows, size, width) => {
  const height = rows.length * size;
  try {
    const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
    if (!context) return undefined;
    context.font = `${size * 0.9}px sans-serif`;
    context.textBaseline = 'middle';
    for (const [index, row] of rows.entries()) context.fillText(row, 0, (index + 0.5) * size, width);
    const { data } = context.getImageData(0, 0, width, height);
    const opacityAt = (x: number, y: number) => data[4 * (y * width + x) + 3] ?? 0;
    return { width, height, pixelAt: (x, y) => [0, 0, 0, opacityAt(x, y)] };
  } catch {
    return undefined;
  }
};
