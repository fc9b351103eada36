import { clamp } from '@/core/numbers';

const DRAWN_FOR = { width: 1280, height: 800 };

/** By how much the customer display's sizes are multiplied on an area of this size. */
export function displayScale(width: number, height: number): number {
  return clamp(Math.min(width / DRAWN_FOR.width, height / DRAWN_FOR.height), 0.6, 1.6);
}
