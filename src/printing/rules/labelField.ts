import { splitAtBlank } from './columnLayout';
import type { Picture } from './decodePicture';
import { packDots } from './dots';
import { ellipsize, withoutControls } from './printable';

/** A place on a ZPL label, in dots. */
export interface LabelField {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Of the letters: from the one wished for down to the smallest that can be read. */
  sizes: readonly number[];
}

/** Draws each text on a row of its own, `size` dots high. Nothing where it cannot draw. */
export type DrawRows = (rows: readonly string[], size: number, width: number) => Picture | undefined;

/** Says that the texts that follow are UTF-8. Printers otherwise take them for a code page of their own. */
export const NAME_ENCODING = '^CI28';

/** Western European letters and signs. What else a printer's own font has, differs. */
const IN_EVERY_FONT = /^[ -~\xa0-\xffŒœŠšŽžŸ‘’‚“”„•…–—‹›€™]*$/;

/** In the form that ^FH announces, a text cannot command the printer. */
const escaped = (text: string) =>
  text.replace(/[\^~_]/g, (character) => `_${character.charCodeAt(0).toString(16).toUpperCase()}`);

/** In the printer's own font, as a share of its height. Rounded up: what fits by this count fits on the label. */
function widthOf(character: string): number {
  if (character >= '\u2e80') return 1;
  const [letter = character] = character <= '~' ? character : character.normalize('NFD');
  if (/[ !"'(),./:;I[\]`fijlrt{|}]/.test(letter)) return 0.33;
  if (/[%&@MWmw-]|[^ -~]/.test(letter)) return 0.86;
  return /[A-Z]/.test(letter) ? 0.61 : 0.5;
}

/** On a label, Chinese goes on below anywhere: a row that ends early would make all letters smaller. */
const WITHIN_A_WORD = /^[^ \u2e80-\uffff]{2}$/;

/** `width` is a multiple of the letters' size. */
function rowsOf(text: string, width: number): string[] {
  let fitting = 0;
  let used = 0;
  for (const character of text) {
    used += widthOf(character);
    if (used > width) break;
    fitting += character.length;
  }
  if (fitting === text.length) return [text];
  const isWithinAWord = WITHIN_A_WORD.test(text.slice(fitting - 1, fitting + 1));
  const [shown, rest] = isWithinAWord ? splitAtBlank(text, fitting) : [text.slice(0, fitting), text.slice(fitting)];
  return [shown.trimEnd(), ...rowsOf(rest.trimStart(), width)];
}

/** Of a text that has lost its end: a letter and the dots. */
const LEAST_LENGTH = 4;

interface Layout {
  size: number;
  text: string;
  rows: string[];
}

function layOut(texts: readonly string[], { width, height, sizes }: LabelField): Layout {
  function laidOut(size: number, shown: readonly string[]): Layout {
    const text = shown.join(' ');
    return { size, text, rows: rowsOf(text, width / size) };
  }
  const fits = ({ size, rows }: Layout) => rows.length * size <= height;

  const whole = sizes.map((size) => laidOut(size, texts)).find(fits);
  if (whole) return whole;
  const cutTo = (length: number) =>
    laidOut(
      Math.min(...sizes),
      texts.map((text) => ellipsize(text, length)),
    );
  let [fitting, tooLong] = [LEAST_LENGTH, Math.max(...texts.map(({ length }) => length))];
  while (tooLong - fitting > 1) {
    const length = (fitting + tooLong) >> 1;
    if (fits(cutTo(length))) fitting = length;
    else tooLong = length;
  }
  return cutTo(fitting);
}

/** The texts follow one another, smaller when they need it. If they still do not fit, the longest lose their ends. */
export function labelField(field: LabelField, texts: readonly string[], draw: DrawRows): string[] {
  const clean = texts.map((text) => withoutControls(text).normalize('NFC'));
  const { size, text, rows } = layOut(clean, field);
  const place = `^FO${field.x},${field.y}`;
  const picture = IN_EVERY_FONT.test(text) ? undefined : draw(rows, size, field.width);
  if (picture) {
    const { bytesPerRow, bytes } = packDots(picture);
    const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
    return [place, `^GFA,${bytes.length},${bytes.length},${bytesPerRow},${hex}^FS`];
  }
  const lines = Math.floor(field.height / size);
  return [place, `^A0N,${size},${size}`, `^FB${field.width},${lines},0,L,0^FH^FD${escaped(text)}^FS`];
}
