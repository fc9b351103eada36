/*
 * Measures, inside the browser page, how readable texts are as numbers. For each element that
 * directly holds non-blank text, the backgrounds of its ancestors and itself are painted onto a
 * one-pixel canvas, and the blended pixel is turned into a luminance. The text colour is then
 * painted over the same pixel, so translucent ink mixes with its ground, and the two luminances
 * give the ratio.
 */
import type { Locator } from 'playwright-core';

/** The contrast of every text in the places against what is painted behind it. What is disabled is left out. */
export function measureContrast(places: Locator): Promise<{ text: string; ratio: number }[]> {
  return places.evaluateAll((roots) => {
    const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
    const weights = [0.2126, 0.7152, 0.0722];
    const texts = roots
      .flatMap((root) => [...root.querySelectorAll('*')])
      .filter((element) => [...element.childNodes].some((node) => node instanceof Text && node.data.trim()))
      .filter((element) => !element.closest(':disabled, label:has(:disabled)'));

    return texts.map((element) => {
      const layers: string[] = [];
      // Climbing from the element while adding at the front leaves the outermost background first,
      // the order of painting.
      for (let layer: Element | null = element; layer; layer = layer.parentElement) {
        const { backgroundColor, backgroundImage } = getComputedStyle(layer);
        // Of a gradient, its first colour.
        layers.unshift(backgroundColor, backgroundImage.match(/rgba?\([^)]*\)/)?.[0] ?? 'transparent');
      }
      const [ground = 0, ink = 0] = [layers, [getComputedStyle(element).color]].map((colors) => {
        for (const color of colors) {
          canvas.fillStyle = color;
          canvas.fillRect(0, 0, 1, 1);
        }
        const pixel = canvas.getImageData(0, 0, 1, 1).data;
        // The sum starts at 0.05, so black gives 0.05, white 1.05, and their ratio is 21.
        return weights.reduce((sum, weight, channel) => {
          const share = pixel[channel]! / 255;
          return sum + weight * (share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4);
        }, 0.05);
      });
      return { text: element.textContent ?? '', ratio: Math.max(ground, ink) / Math.min(ground, ink) };
    });
  });
}
