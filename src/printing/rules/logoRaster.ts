import { clamp } from '@/core/numbers';
import { decodePicture, type Picture, type Rgba } from './decodePicture';
import { packDots } from './dots';
import { CENTRE, escPosDocument, twoBytes } from './escPos';

/** In dots. */
interface LogoLimits {
  maxWidth?: number;
  maxHeight?: number;
}

/** The longer side of a logo on 80 mm paper. */
export const LOGO_SIDE = 150;

function toRaster(picture: Picture, { maxWidth = LOGO_SIDE, maxHeight = LOGO_SIDE }: LogoLimits): Uint8Array {
  // Multiplied before it is divided, so that the longer side comes out at its limit exactly.
  const fitted = (side: number) =>
    Math.max(1, Math.floor(Math.min(side, (side * maxWidth) / picture.width, (side * maxHeight) / picture.height)));
  const [width, height] = [fitted(picture.width), fitted(picture.height)];
  const { bytesPerRow, bytes } = packDots(picture, { width, height });
  const command = Uint8Array.of(0x1d, 0x76, 0x30, 0x00, ...twoBytes(bytesPerRow), ...twoBytes(height));
  return escPosDocument(CENTRE, command, bytes);
}

let provided: { image: string; picture: Picture } | undefined;

/** The same logo, already decoded and shrunk. */
export function provideLogo(image: string, picture: Picture): void {
  provided = { image, picture };
}

/** The command that prints the picture centred, shrunk to fit. Throws for one that cannot be decoded. */
export function logoToRaster(image: string, limits: LogoLimits = {}): Uint8Array {
  return toRaster(provided?.image === image ? provided.picture : decodePicture(image.trim()), limits);
}

/** A shop has one logo, and decoding it takes far longer than the rest of a receipt. */
const latestBySize = new Map<string, { image: string; raster: Uint8Array | undefined }>();

/** Nothing for a blank or unreadable picture: the document prints without it. */
export function tryLogoRaster(image: string, limits: LogoLimits = {}): Uint8Array | undefined {
  if (!image.trim()) return undefined;
  const size = `${limits.maxWidth} ${limits.maxHeight}`;
  const latest = latestBySize.get(size);
  if (latest?.image === image) return latest.raster;
  let raster: Uint8Array | undefined;
  try {
    raster = logoToRaster(image, limits);
  } catch (error) {
    console.warn('Skipping receipt logo image because it could not be decoded for ESC printing:', error);
  }
  latestBySize.set(size, { image, raster });
  return raster;
}

const MARK_SIZE = 256;

/** From a point, counted from the mark's middle on a square of 120, to the triangle of the upper arm. */
function distanceToArm(x: number, y: number): number {
  const [across, up] = [Math.abs(x), -y];
  if (up >= 46) return Math.hypot(Math.max(0, across - 46), up - 46);
  if (across <= up) return 0;
  const along = clamp((across + up) / 2, 0, 46);
  return Math.hypot(across - along, up - along);
}

/** The product's mark in black: four rounded arms, each cut back by the later ones. */
function markPixel(column: number, row: number): Rgba {
  const [x, y] = [(column * 120) / MARK_SIZE - 60, (row * 120) / MARK_SIZE - 60];
  const distances = [distanceToArm(x, y), distanceToArm(y, -x), distanceToArm(-x, -y), distanceToArm(-y, x)];
  const topmost = distances.findLast((distance) => distance <= 19);
  return [0, 0, 0, topmost !== undefined && topmost <= 10 ? 255 : 0];
}

export function builtInLogoRaster(limits: LogoLimits = {}): Uint8Array {
  return toRaster({ width: MARK_SIZE, height: MARK_SIZE, pixelAt: markPixel }, limits);
}
