import { type DecodedPng, decode as decodePng } from 'fast-png';
import { decode as decodeJpeg } from 'jpeg-js';
import { detectImageMime, stripDataUrlPrefix } from './imageTexts';

/** Red, green, blue and opacity, each from 0 to 255. */
export type Rgba = readonly [number, number, number, number];

/** Pixels are worked out when asked for: a logo is shrunk to a small share of them. */
export interface Picture {
  width: number;
  height: number;
  pixelAt(x: number, y: number): Rgba;
}

/** Samples of fewer than 8 bits come packed, each row starting on a new byte. */
function samplesAt({ data, width, depth, channels }: DecodedPng, x: number, y: number): number[] {
  if (depth >= 8) return [...data.subarray((y * width + x) * channels, (y * width + x + 1) * channels)];
  const bit = x * depth;
  const byte = data[y * Math.ceil((width * depth) / 8) + (bit >> 3)] ?? 0;
  return [(byte >> (8 - depth - (bit & 7))) & (2 ** depth - 1)];
}

function pngPixel(png: DecodedPng, x: number, y: number): Rgba {
  const samples = samplesAt(png, x, y);
  // A true-colour picture may carry a palette too, as a mere suggestion.
  if (png.palette && png.channels === 1) {
    const [red = 0, green = 0, blue = 0, alpha = 255] = png.palette[samples[0] ?? 0] ?? [];
    return [red, green, blue, alpha];
  }
  const isKeyedOut = png.transparency !== undefined && samples.every((value, at) => value === png.transparency?.[at]);
  const scaled = samples.map((value) => Math.round((value * 255) / (2 ** png.depth - 1)));
  const [first = 0] = scaled;
  const [red = 0, green = 0, blue = 0, alpha = 255] = png.channels <= 2 ? [first, first, ...scaled] : scaled;
  return [red, green, blue, isKeyedOut ? 0 : alpha];
}

function bytesOf(image: string): Uint8Array {
  const binary = atob(stripDataUrlPrefix(image));
  return new Uint8Array(binary.length).map((_, index) => binary.charCodeAt(index));
}

/** Takes bare Base64 or a data URL, and throws for what it cannot decode. */
export function decodePicture(image: string): Picture {
  switch (detectImageMime(image)) {
    case 'image/png': {
      const png = decodePng(bytesOf(image));
      return { width: png.width, height: png.height, pixelAt: (x, y) => pngPixel(png, x, y) };
    }
    case 'image/jpeg': {
      const { width, height, data } = decodeJpeg(bytesOf(image), { useTArray: true });
      const pixelAt = (x: number, y: number): Rgba => {
        const [red = 0, green = 0, blue = 0] = data.subarray((y * width + x) * 4);
        return [red, green, blue, 255];
      };
      return { width, height, pixelAt };
    }
    case 'image/webp':
      throw new Error('WebP logos are recognised but cannot be decoded.');
    default:
      throw new Error('Unsupported receipt logo format. Supported formats are PNG, JPEG/JPG, and detected WebP.');
  }
}
