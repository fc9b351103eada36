import type { Picture, Rgba } from './decodePicture';

const DARK_BELOW = 180;

function printsADot([red, green, blue, alpha]: Rgba): boolean {
  const luminance = 0.299 * red + 0.587 * green + 0.114 * blue;
  return 255 - ((255 - luminance) * alpha) / 255 < DARK_BELOW;
}

/** One bit a dot, row by row, as all printers take pictures. Another size than the picture's own shrinks it. */
export function packDots(picture: Picture, { width, height }: Pick<Picture, 'width' | 'height'> = picture) {
  const bytesPerRow = Math.ceil(width / 8);
  const bytes = new Uint8Array(bytesPerRow * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = picture.pixelAt(Math.floor((x * picture.width) / width), Math.floor((y * picture.height) / height));
      const at = y * bytesPerRow + (x >> 3);
      if (printsADot(pixel)) bytes[at] = (bytes[at] ?? 0) | (0x80 >> (x & 7));
    }
  }
  return { bytesPerRow, bytes };
}
