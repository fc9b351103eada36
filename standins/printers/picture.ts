/*
 * Turns the bytes of a print job into SVG pictures. ZPL gives one picture for each label, with its
 * fields at their own coordinates. Anything else is read as ESC/POS: each printed item becomes
 * strips of known height, a cut starts a new sheet, and the strips of a sheet are stacked from top
 * to bottom.
 */
import { encode } from 'fast-png';
import { QRCodeSVG } from 'qrcode.react';
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { escapeMarkup } from '../http';
import { type Alignment, type Printed, readEscPos } from './escPosReader';
import { isZpl, type LabelField, readZpl } from './zplReader';

// In dots, of an 80 mm printer at 203 dpi.
const PRINT_WIDTH = 576;
const MARGIN = 24;
/**
 * At normal size 576 / 12 = 48 of these cells fill a row.
 */
const CHARACTER = { width: 12, height: 24 };
const LINE_GAP = 6;
/** The printer's own font is a narrow one. */
const LABEL = { left: 80, top: 8, width: 320, height: 200, condensed: 0.75 };

/** A piece of the roll, drawn from its own top left corner. */
interface Strip {
  height: number;
  markup: string;
}

/**
 * Shifts the markup by its share of the free width: 96 dots, centred, start at (576 - 96) * 0.5 =
 * 240.
 */
function placed(align: Alignment, width: number, markup: string): string {
  const left = (PRINT_WIDTH - width) * { left: 0, centre: 0.5, right: 1 }[align];
  return `<g transform="translate(${left})">${markup}</g>`;
}

/** Every character gets its own cell, whatever the font. A line that is too long goes on below, as on paper. */
function lineStrips(line: Printed & { kind: 'line' }): Strip[] {
  // Starting with one row gives an empty line its height on paper too.
  const rows = [{ dots: 0, glyphs: '' }];
  for (const character of line.text) {
    // Characters beyond ASCII take two cells, 24 dots, as Chinese ones do.
    const cell = CHARACTER.width * (character < '\x80' ? 1 : 2);
    let row = rows.at(-1);
    // The cells are counted unscaled, so the line's width comes in here: at double width a row is
    // full after 24 narrow characters.
    if (!row || (row.dots + cell) * line.width > PRINT_WIDTH) {
      row = { dots: 0, glyphs: '' };
      rows.push(row);
    }
    // A space only moves the position on. The x is the middle of the cell, to go with the "middle"
    // anchor of the text.
    if (character !== ' ') row.glyphs += `<tspan x="${row.dots + cell / 2}">${escapeMarkup(character)}</tspan>`;
    row.dots += cell;
  }
  const style = `transform="scale(${line.width} ${line.height})" font-weight="${line.isBold ? 700 : 400}"`;
  return rows.map(({ dots, glyphs }) => ({
    height: CHARACTER.height * line.height + LINE_GAP,
    markup: placed(line.align, dots * line.width, `<text y="20" text-anchor="middle" ${style}>${glyphs}</text>`),
  }));
}

interface Raster {
  bytesPerRow: number;
  height: number;
  rows: Uint8Array;
}

function imageOf({ bytesPerRow, height, rows }: Raster, place = ''): string {
  const width = bytesPerRow * 8;
  // Unpacks one bit to one grey byte, the highest bit first: dot 10 is bit 0x20 of byte 1. A set
  // bit turns black, and a missing byte counts as white. Rows fill whole bytes, so one running
  // index serves the entire image.
  const data = new Uint8Array(width * height).map((_, dot) => (((rows[dot >> 3] ?? 0) << (dot & 7)) & 0x80 ? 0 : 255));
  const png = Buffer.from(encode({ width, height, channels: 1, data })).toString('base64');
  return `<image ${place} width="${width}" height="${height}" href="data:image/png;base64,${png}"/>`;
}

function rasterStrip(printed: Printed & { kind: 'raster' }): Strip {
  return { height: printed.height, markup: placed(printed.align, printed.bytesPerRow * 8, imageOf(printed)) };
}

function qrStrip({ align, data, moduleSize, level }: Printed & { kind: 'qr' }): Strip {
  const draw = (size: number) =>
    renderToStaticMarkup(
      createElement(QRCodeSVG, { value: data, size, level: level === 'L' ? 'L' : 'M', boostLevel: false }),
    );
  // The first drawing serves only to read the number of modules from its viewBox. With 21 modules
  // of 6 dots the code is drawn 126 dots wide.
  const size = moduleSize * Number(/viewBox="0 0 (\d+)/.exec(draw(1))?.[1]);
  return { height: size, markup: placed(align, size, draw(size)) };
}

function svg(width: number, height: number, markup: string): string {
  const sheet = `<rect width="${width}" height="${height}" fill="white"/>`;
  const frame = `viewBox="0 0 ${width} ${height}" width="${width}" height="${height}"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${frame} font-family="monospace" font-size="20">${sheet}${markup}</svg>`;
}

function drawSheet(strips: Strip[]): string {
  let top = MARGIN;
  const markup = strips.map((strip) => {
    // Once all strips are placed, top is also the sheet's height: two strips of 30 start at 24 and
    // 54, and the sheet is 84 high.
    top += strip.height;
    return `<g transform="translate(${MARGIN} ${top - strip.height})">${strip.markup}</g>`;
  });
  return svg(PRINT_WIDTH + 2 * MARGIN, top, markup.join(''));
}

function drawLabel(fields: LabelField[]): string {
  const blocks = fields.map((field) => {
    const { x, y } = field;
    if (field.kind === 'raster') return imageOf(field, `x="${x - LABEL.left}" y="${y + LABEL.top}"`);
    const { size, width, text } = field;
    // The block is laid out wider and then squeezed, so that lines wrap as in a narrow font: a
    // width of 240 is set as 320px and shrinks back to 240.
    const narrow = `transform: scaleX(${LABEL.condensed}); transform-origin: 0 0; width: ${width / LABEL.condensed}px`;
    const style = `font: bold ${size * 0.85}px/${size}px sans-serif; ${narrow}; color: black; white-space: pre-wrap`;
    const block = `<div xmlns="http://www.w3.org/1999/xhtml" style="${style}">${escapeMarkup(text)}</div>`;
    return `<foreignObject x="${x - LABEL.left}" y="${y + LABEL.top}" width="${width}" height="${LABEL.height}">${block}</foreignObject>`;
  });
  return svg(LABEL.width, LABEL.height, blocks.join(''));
}

/** An SVG picture, one unit to a dot, of each piece that the cutter let go and of what still hangs on the roll. */
export function drawPapers(bytes: Uint8Array): string[] {
  if (isZpl(bytes)) return readZpl(bytes).labels.map(drawLabel);
  const sheets: Strip[][] = [[]];
  for (const printed of readEscPos(bytes).printed) {
    const sheet = sheets.at(-1);
    if (printed.kind === 'line') sheet?.push(...lineStrips(printed));
    if (printed.kind === 'raster') sheet?.push(rasterStrip(printed));
    if (printed.kind === 'qr') sheet?.push(qrStrip(printed));
    if (printed.kind === 'cut') sheets.push([]);
  }
  // A cut at the end leaves an empty sheet behind, which is dropped here, as is one with nothing
  // between two cuts.
  return sheets.filter((strips) => strips.length > 0).map(drawSheet);
}
