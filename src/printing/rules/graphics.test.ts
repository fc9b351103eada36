/*
 * Tests the path from a picture's text to raster bytes, and the QR command. Small pictures are
 * encoded on the spot, and `readEscPos` reads the resulting commands back, so most checks are on
 * what a printer would receive.
 */
import { readEscPos } from '@standins/printers/escPosReader';
import { encode, type ImageData } from 'fast-png';
import { encode as encodeJpeg } from 'jpeg-js';
import { expect, test } from 'vitest';
import { buildQrCommand } from './escPos';
import { detectImageMime } from './imageTexts';
import { logoToRaster, provideLogo, tryLogoRaster } from './logoRaster';

const base64 = (bytes: Uint8Array | string) => Buffer.from(bytes).toString('base64');
const png = (image: ImageData) => base64(encode(image));
/**
 * `rest` is spread last, so a case can replace the data too, as the 16-bit one does with its
 * `Uint16Array`.
 */
const row = (data: number[], rest: Partial<ImageData>) =>
  png({ width: 3, height: 1, data: Uint8Array.from(data), ...rest });

function rasterOf(image: string) {
  const [raster] = readEscPos(logoToRaster(image)).printed;
  if (raster?.kind !== 'raster') throw new Error('No raster');
  return raster;
}

const BLACK = [0, 0, 0];
const WHITE = [255, 255, 255];

// A dot prints when its brightness over white paper is below 180. Black at opacity 40 comes to 215
// and stays light, while at 128 it comes to 127 and prints. In the 16-bit row the last value, 255,
// is almost black, but would look white if its low byte were taken.
test.each([
  ['grey', row([128, 200, 0], { channels: 1 })],
  ['grey with opacity', row([0, 255, 0, 0, 100, 255], { channels: 2 })],
  ['colour', row([200, 0, 0, 255, 255, 0, ...BLACK], { channels: 3 })],
  ['colour with opacity', row([...BLACK, 255, ...BLACK, 40, ...BLACK, 128], { channels: 4 })],
  ['16 bits', row([], { channels: 1, depth: 16, data: Uint16Array.of(30_000, 60_000, 255) })],
  ['1 bit', row([0b0100_0000], { channels: 1, depth: 1 })],
  ['a palette of 2 bits', row([0b01_00_01_00], { channels: 1, depth: 2, palette: [WHITE, BLACK] })],
  [
    'a palette with opacity',
    row([1, 0, 1], {
      channels: 1,
      palette: [
        [...BLACK, 0],
        [...BLACK, 255],
      ],
    }),
  ],
  ['a data URL of another type', `data:image/x-icon;base64,${row([0, 255, 0], { channels: 1 })}`],
])('a PNG of %s prints dark, light, dark', (_, image) => {
  // The three dots fill the highest bits, and the other five are padding.
  expect([...rasterOf(image).rows]).toEqual([0b1010_0000]);
});

test('a JPEG is decoded, and a large picture shrinks to fit while a small one keeps its size', () => {
  // `at >> 2` is the pixel and `% 16` its column. The edge at column 8 lies between two JPEG
  // blocks, so compression does not blur it. The dark half has opacity 0 as well, which a JPEG
  // does not store.
  const leftHalfDark = new Uint8Array(16 * 8 * 4).map((_, at) => ((at >> 2) % 16 < 8 ? 0 : 255));
  const jpeg = base64(encodeJpeg({ width: 16, height: 8, data: leftHalfDark }, 90).data);
  expect(rasterOf(jpeg)).toMatchObject({ bytesPerRow: 2, height: 8, align: 'centre' });
  expect([...rasterOf(jpeg).rows.subarray(0, 2)]).toEqual([0xff, 0]);
  // Halved to 150 by 50 dots, a row needs 150 / 8 = 18.75, so 19 bytes.
  const wide = png({ width: 300, height: 100, channels: 1, data: new Uint8Array(30_000) });
  expect(rasterOf(wide)).toMatchObject({ bytesPerRow: 19, height: 50 });
});

test('a logo is decoded once, and one that cannot be is left out', () => {
  const logo = row([0, 255, 0], { channels: 1 });
  // `toBe` compares identity, so a second decoding with equal bytes would fail here.
  expect(tryLogoRaster(logo)).toBe(tryLogoRaster(logo));
  const webp = base64('RIFF\0\0\0\0WEBPVP8 ');
  expect(detectImageMime(webp)).toBe('image/webp');
  for (const image of [webp, ' ', 'not a picture!', logo.slice(0, 40)]) expect(tryLogoRaster(image)).toBeUndefined();
});

test('a logo that was decoded beforehand is not decoded again', () => {
  // The key is no picture itself, so the raster can come only from the one provided. Its middle
  // dot alone is opaque.
  provideLogo('a large picture', { width: 3, height: 1, pixelAt: (x) => [0, 0, 0, x === 1 ? 255 : 0] });
  expect([...rasterOf('a large picture').rows]).toEqual([0b0100_0000]);
});

// The lengths sit at the limits: one byte more than 120 shrinks the modules, and one more than 900
// lowers the error correction.
test.each([
  [120, 6, 'M'],
  [121, 5, 'M'],
  [301, 4, 'M'],
  [900, 3, 'M'],
  [901, 3, 'L'],
  [2953, 3, 'L'],
])('a QR code of %i bytes has modules of %i dots and level %s', (length, moduleSize, level) => {
  const data = 'x'.repeat(length);
  expect(readEscPos(buildQrCommand(data)).printed).toMatchObject([{ data, moduleSize, level }]);
});

test('the QR command is the usual one, absent without a text and refused with too long a one', () => {
  // "é" is two bytes in UTF-8, c3a9, so the storing command counts 3 + 2 = 5 bytes, written low
  // byte first as 0500.
  expect(Buffer.from(buildQrCommand('é')).toString('hex')).toBe(
    '1d286b040031413200' + '1d286b0300314306' + '1d286b0300314531' + '1d286b0500315030c3a9' + '1d286b0300315130',
  );
  expect(buildQrCommand('')).toHaveLength(0);
  expect(() => buildQrCommand('x'.repeat(2954))).toThrow('QR data too long: 2954 bytes (max 2953)');
});
