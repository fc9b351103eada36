/*
 * Finds a picture's pixel size from the first bytes of its data URI, without decoding the picture.
 * The bytes themselves decide the format, not the type that the URI names. Whatever cannot be read
 * gives null, and callers then choose their own proportions.
 */
import type { Size } from '../page';

const DATA_URI_HEAD = /^data:image\/[\w.+-]+;base64,/i;
/**
 * A multiple of four, so a full slice decodes to whole bytes: 196,608 of them.
 */
const SNIFFED_CHARACTERS = 262_144;
/** They lie among the start-of-frame markers and are none. */
const JPEG_TABLE_MARKERS = [196, 200, 204];

export const isPictureUri = (src: string) => /^data:image\/(png|jpe?g|webp|gif);base64,/i.test(src);

function jpegSize(bytes: DataView): Size | null {
  // Each step skips the two marker bytes and the segment's own length, until a frame header turns
  // up. Height comes before width there.
  for (let at = 2; at + 9 < bytes.byteLength && bytes.getUint8(at) === 255; at += 2 + bytes.getUint16(at + 2)) {
    const marker = bytes.getUint8(at + 1);
    if (marker >= 192 && marker <= 207 && !JPEG_TABLE_MARKERS.includes(marker)) {
      return { width: bytes.getUint16(at + 7), height: bytes.getUint16(at + 5) };
    }
  }
  return null;
}

function webpSize(bytes: DataView, chunk: string): Size | null {
  // Reads little-endian, drops `skipped` low bits and keeps `count`.
  const bits = (at: number, skipped: number, count: number) =>
    (bytes.getUint32(at, true) >>> skipped) & (2 ** count - 1);
  if (chunk === 'VP8 ') return { width: bits(26, 0, 14), height: bits(26, 16, 14) };
  if (chunk === 'VP8L') return { width: 1 + bits(21, 0, 14), height: 1 + bits(21, 14, 14) };
  // The height starts at byte 27, but four bytes from there would overrun a 30-byte header, hence
  // 26 and a skip of 8.
  return chunk === 'VP8X' ? { width: 1 + bits(24, 0, 24), height: 1 + bits(26, 8, 24) } : null;
}

/** Throws on a header that is cut short. */
function sizeInHeader(binary: string): Size | null {
  const bytes = new DataView(Uint8Array.from(binary, (character) => character.charCodeAt(0)).buffer);
  if (binary.startsWith('\x89PNG')) return { width: bytes.getUint32(16), height: bytes.getUint32(20) };
  if (binary.startsWith('\xff\xd8')) return jpegSize(bytes);
  if (binary.startsWith('RIFF') && binary.startsWith('WEBP', 8)) return webpSize(bytes, binary.slice(12, 16));
  return binary.startsWith('GIF8') ? { width: bytes.getUint16(6, true), height: bytes.getUint16(8, true) } : null;
}

/** In pixels, from the picture's own header. */
export function sniffImageSize(dataUri: string): Size | null {
  const start = DATA_URI_HEAD.exec(dataUri)?.[0].length;
  if (!start) return null;
  const base64 = dataUri.slice(start, start + SNIFFED_CHARACTERS);
  try {
    const size = sizeInHeader(atob(base64.slice(0, base64.length - (base64.length % 4))));
    return size && size.width > 0 && size.height > 0 ? size : null;
  } catch {
    return null;
  }
}
