import { inflateSync } from 'node:zlib';

interface PdfText {
  page: number;
  text: string;
  x: number;
  /** The top of the text's line, in points from the top of the page. */
  y: number;
}

const PAGE_HEIGHT = 841.89;
/** From the top of a line to the baseline, as a part of the font size. */
const BASELINE = 0.95;
const TEXT = /BT\s+\/F\d+ ([\d.]+) Tf[^<]*?([-\d.]+) ([-\d.]+) T[dm]\s+<([\da-f]*)> Tj/g;

function streamsOf(bytes: Uint8Array): string[] {
  const file = Buffer.from(bytes).toString('latin1');
  return [...file.matchAll(/\/Length (\d+)[^>]*\/FlateDecode\s*>>\nstream\n/g)].map(({ 0: head, 1: length, index }) => {
    const start = index + head.length;
    return inflateSync(bytes.subarray(start, start + Number(length))).toString('latin1');
  });
}

/** The lines of text of one of our invoices, read from its bytes in the order of drawing. */
export function pdfTexts(bytes: Uint8Array): PdfText[] {
  const streams = streamsOf(bytes);
  const glyphTable = streams.find((stream) => stream.includes('beginbfchar')) ?? '';
  const codes = new Map([...glyphTable.matchAll(/<(\w{4})><(\w{4})>/g)].map(([, glyph, code]) => [glyph, code]));
  const decode = (glyph: string) => String.fromCharCode(Number.parseInt(codes.get(glyph) ?? 'fffd', 16));
  return streams
    .filter((stream) => stream.includes('> Tj'))
    .flatMap((content, index) =>
      [...content.matchAll(TEXT)].map(([, size, x, y, glyphs]) => ({
        page: index + 1,
        text: glyphs!.replace(/.{4}/g, decode),
        x: Number(Number(x).toFixed(1)),
        y: Number((PAGE_HEIGHT - Number(y) - BASELINE * Number(size)).toFixed(1)),
      })),
    );
}

export const pdfWords = (bytes: Uint8Array) => pdfTexts(bytes).map(({ text }) => text);
