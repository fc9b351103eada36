import { bytesToText } from '@/core/desktop';
import { shrunkBitmap } from '@/core/shrunkBitmap';
import type { ItemImageData } from '../rules/pictureData';

/** Of the shorter side: twice a tile's width. A camera's picture decodes to some 50 MB, one of this size to 2. */
const LARGEST_SIDE = 640;

/** The picture at a size fit for tiles. One that is small already, or that cannot be decoded, comes back as it is. */
export async function shrinkPicture(picture: ItemImageData): Promise<ItemImageData> {
  try {
    const small = await shrunkBitmap(picture.data, ({ width, height }) => LARGEST_SIDE / Math.min(width, height));
    if (!small) return picture;
    const canvas = new OffscreenCanvas(small.width, small.height);
    canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(small);
    const encoded = await canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
    return { data: bytesToText(new Uint8Array(await encoded.arrayBuffer()), 'base64'), extension: 'webp' };
  } catch {
    return picture;
  }
}
