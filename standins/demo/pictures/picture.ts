import { box, Canvas, type Color, lighter, oval } from './canvas';
import type { Dish } from './dishes';

/** The dish on a cloth in a tint of `accent`, as a PNG in Base64. */
export function drawPicture(dish: Dish, accent: Color, seed: number): string {
  const canvas = new Canvas(Math.imul(seed, 2_654_435_761));
  canvas.fill(box([0, 0], 400, 400, 0), lighter(accent, 0.58));
  canvas.fill(oval([0, 0], 122), lighter(accent, 0.66));
  dish(canvas, accent);
  return Buffer.from(canvas.toPng()).toString('base64');
}
