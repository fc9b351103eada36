import { textToBytes } from './desktop';
import { sleep } from './timers';

/** A multiple of four, decoded in about a millisecond. */
const CHARACTERS_A_TURN = 250_000;

async function decodeBase64(data: string): Promise<Blob> {
  const parts: Blob[] = [];
  for (let start = 0; start < data.length; start += CHARACTERS_A_TURN) {
    await sleep();
    parts.push(new Blob([textToBytes(data.slice(start, start + CHARACTERS_A_TURN), 'base64')]));
  }
  return new Blob(parts);
}

/**
 * Decodes and shrinks a Base64 picture off the page's thread, which a camera's picture would hold up for seconds.
 * Nothing when `scaleFor` leaves it its size. Fails for what the browser cannot decode.
 */
export async function shrunkBitmap(
  data: string,
  scaleFor: (whole: ImageBitmap) => number,
): Promise<ImageBitmap | undefined> {
  const file = await decodeBase64(data);
  const whole = await createImageBitmap(file);
  const scale = scaleFor(whole);
  const [resizeWidth, resizeHeight] = [whole.width, whole.height].map((side) => Math.max(1, Math.round(side * scale)));
  whole.close();
  if (scale >= 1) return undefined;
  // From the file again: only then does the browser scale it off the page's thread.
  return createImageBitmap(file, { resizeWidth, resizeHeight, resizeQuality: 'high' });
}
