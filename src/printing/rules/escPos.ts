import { encodeGbk } from './gbk';

// Commands whose bytes are all below 0x80 are written into a document's text, and pass its encoding unchanged.
export const INITIALISE = '\x1b@';
export const CHINESE_MODE = '\x1c&';
export const INTERNATIONAL_SET = '\x1bR\x01';
export const LEFT = '\x1ba\x00';
export const CENTRE = '\x1ba\x01';
export const BOLD = '\x1bE\x01';
export const BOLD_OFF = '\x1bE\x00';
export const NORMAL_SIZE = '\x1d!\x00';
export const DOUBLE_WIDTH = '\x1d!\x10';
export const DOUBLE_SIZE = '\x1d!\x11';
export const FEED_AND_CUT = '\x1dVA\x10';

/** Pin 2, 50 ms on and 500 ms off. Bytes, because no encoding may touch the last one. */
export const DRAWER_PULSE = Uint8Array.of(0x1b, 0x70, 0x00, 0x19, 0xfa);

export function concatBytes(chunks: readonly (ArrayLike<number> | null | undefined)[]): Uint8Array {
  const bytes = new Uint8Array(chunks.reduce((length, chunk) => length + (chunk?.length ?? 0), 0));
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk ?? [], offset);
    offset += chunk?.length ?? 0;
  }
  return bytes;
}

/** A document from its chunks: a text goes in as GBK, a list of texts as lines, bytes as they are. */
export function escPosDocument(...chunks: (string | readonly string[] | Uint8Array | undefined)[]): Uint8Array {
  return concatBytes(
    chunks.map((chunk) => {
      if (chunk === undefined || chunk instanceof Uint8Array) return chunk;
      return encodeGbk(typeof chunk === 'string' ? chunk : chunk.map((line) => `${line}\n`).join(''));
    }),
  );
}

/** A length as printers take it: the low byte, then the high one. */
export const twoBytes = (count: number) => [count & 0xff, count >> 8];

const MAX_QR_BYTES = 2953;
const QR_LEVEL = { low: 0x30, medium: 0x31 };

const qrFunction = (...body: number[]) => [0x1d, 0x28, 0x6b, ...twoBytes(body.length + 1), 0x31, ...body];

function qrModuleSize(length: number): number {
  if (length <= 120) return 6;
  if (length <= 300) return 5;
  return length <= 700 ? 4 : 3;
}

/** Nothing for an empty text; throws for one that no QR code can hold. */
export function buildQrCommand(text: string, moduleSize?: number): Uint8Array {
  const data = new TextEncoder().encode(text);
  if (data.length === 0) return data;
  if (data.length > MAX_QR_BYTES) throw new Error(`QR data too long: ${data.length} bytes (max ${MAX_QR_BYTES})`);
  const model2 = qrFunction(0x41, 0x32, 0x00);
  const size = qrFunction(0x43, moduleSize ?? qrModuleSize(data.length));
  const level = qrFunction(0x45, data.length <= 900 ? QR_LEVEL.medium : QR_LEVEL.low);
  const store = qrFunction(0x50, 0x30, ...data);
  const print = qrFunction(0x51, 0x30);
  return concatBytes([model2, size, level, store, print]);
}
