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
    const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(4 * (y * width + x));
    return [red, green, blue, alpha];
  };
  return { width, height, pixelAt };
}
