/*
 * Runs a drawing callback on an off-screen canvas and returns the result as a `Picture`. The
 * pixels are copied out once, after `draw` returns, so anything drawn later does not show.
 */
import type { Picture } from '../rules/decodePicture';

/** What `draw` puts on an empty canvas. Throws where the page cannot draw. */
export function canvasPicture(
  width: number,
  height: number,
  draw: (context: OffscreenCanvasRenderingContext2D) => void,
): Picture {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The page has no canvas.');
  draw(context);
  const { data } = context.getImageData(0, 0, width, height);
  const pixelAt: Picture['pixelAt'] = (x, y) => {
    // Four bytes for each pixel, row by row: with a width of 10, pixel (3, 2) starts at 4 * 23 =
    // 92. Past the end of the data, each part reads as 0.
    const at = 4 * (y * width + x);
    return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0, data[at + 3] ?? 0];
  };
  return { width, height, pixelAt };
}
