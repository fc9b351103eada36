import { bytesToText, textToBytes } from '@/core/desktop';
import { sleep } from '@/core/timers';
import type { ItemImageData } from '../rules/pictureData';

/** Of the shorter side: twice a tile's width. A camera's picture decodes to some 50 MB, one of this size to 2. */
const LARGEST_SIDE = 640;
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

/** The picture at a size fit for tiles. One that is small already, or that cannot be decoded, comes back as it is. */
export async function shrinkPicture(picture: ItemImageData): Promise<ItemImageData> {
  try {
    const file = await decodeBase64(picture.data);
    const whole = await createImageBitmap(file);
    const scale = LARGEST_SIDE / Math.min(whole.width, whole.height);
    const [width, height] = [Math.round(whole.width * scale), Math.round(whole.height * scale)];
    whole.close();
    if (scale >= 1) return picture;

    // From the file again: only then does the browser scale it off the page's thread.
    const small = await createImageBitmap(file, { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' });
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(small);
    const encoded = await canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
    return { data: bytesToText(new Uint8Array(await encoded.arrayBuffer()), 'base64'), extension: 'webp' };
  } catch {
    return picture;
  }
}
