import { GState, jsPDF } from 'jspdf';
import type { FontAssets } from '../fonts';
import type { Point, Size } from '../page';

const INVOICE_FONT_NAME = 'ChineseFont';
/** There is no bold face: the outlines are stroked with this part of the font size. */
const BOLD_OUTLINE = 0.035;

interface TextLook {
  size: number;
  color: string;
  bold?: boolean;
  /** What the given point is the height of. */
  baseline: 'top' | 'middle';
  /** Degrees, rising to the right. */
  angle?: number;
  opacity?: number;
}

/** Without a colour that part is left out. */
interface Paint {
  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  radius?: number;
}

/** An A4 document in one font, measured in points. A character that the font lacks stays blank. */
export interface PdfWriter {
  wrap(text: string, size: number, width: number): string[];
  widthOf(text: string, size: number): number;
  /** In pixels; null for a picture that cannot be read. */
  pictureSize(dataUri: string): Size | null;
  /** Adds the pages up to this one. The first is 1. */
  turnTo(page: number): void;
  text(text: string, start: Point, look: TextLook): void;
  rectangle(area: Point & Size, paint: Paint): void;
  picture(dataUri: string, area: Point & Size): void;
  hasMissingGlyphs(): boolean;
  bytes(): Uint8Array<ArrayBuffer>;
}

export function createPdfWriter({ fontBase64 }: FontAssets): PdfWriter {
  const pdf = new jsPDF({ unit: 'pt', format: 'a4', compress: true, putOnlyUsedFonts: true, floatPrecision: 3 });
  pdf.addFileToVFS(`${INVOICE_FONT_NAME}.ttf`, fontBase64);
  pdf.addFont(`${INVOICE_FONT_NAME}.ttf`, INVOICE_FONT_NAME, 'normal');
  const glyphs: Record<number, number> = pdf.setFont(INVOICE_FONT_NAME).getFont().metadata.cmap.unicode.codeMap;
  let hasMissingGlyphs = false;

  /** The library would give a missing character a width, and ends a line at a tab. */
  function printable(line: string): string {
    return line.normalize().replace(/[^ -~]/gu, (character) => {
      if (/[\s\p{Cc}]/u.test(character)) return ' ';
      if (glyphs[character.codePointAt(0) ?? 0]) return character;
      hasMissingGlyphs = true;
      return '';
    });
  }

  return {
    wrap: (text, size, width) =>
      text
        .split(/\r?\n/)
        .flatMap((line) => pdf.setFontSize(size).splitTextToSize(printable(line), Math.max(width, size))),
    widthOf: (text, size) => pdf.setFontSize(size).getTextWidth(printable(text)),
    pictureSize(dataUri) {
      try {
        const { width, height } = pdf.getImageProperties(dataUri);
        return { width, height };
      } catch {
        return null;
      }
    },
    turnTo(page) {
      while (pdf.getNumberOfPages() < page) pdf.addPage();
      pdf.setPage(page);
    },
    text(text, { x, y }, { size, color, bold, baseline, angle, opacity }) {
      // The rendering mode would outlast the text, like the opacity.
      pdf.saveGraphicsState().setFontSize(size).setTextColor(color);
      if (opacity) pdf.setGState(new GState({ opacity }));
      if (bold) pdf.setDrawColor(color).setLineWidth(BOLD_OUTLINE * size);
      pdf.text(printable(text), x, y, { baseline, angle, renderingMode: bold ? 'fillThenStroke' : 'fill' });
      pdf.restoreGraphicsState();
    },
    rectangle({ x, y, width, height }, { fill, stroke, strokeWidth = 1, radius = 0 }) {
      if (fill) pdf.setFillColor(fill);
      if (stroke) pdf.setDrawColor(stroke).setLineWidth(strokeWidth);
      const style = `${fill ? 'F' : ''}${stroke ? 'D' : ''}`;
      const corner = Math.min(radius, width / 2, height / 2);
      if (corner > 0) pdf.roundedRect(x, y, width, height, corner, corner, style);
      else pdf.rect(x, y, width, height, style);
    },
    picture: (imageData, area) => void pdf.addImage({ imageData, ...area, compression: 'FAST' }),
    hasMissingGlyphs: () => hasMissingGlyphs,
    bytes: () => new Uint8Array(pdf.output('arraybuffer')),
  };
}
