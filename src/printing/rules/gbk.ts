const QUESTION_MARK = 0x3f;

/** Decoders know these, as later additions or private use; printers do not. */
const NOT_IN_PRINTERS = /[€\ue000-\uf8ff\ufffd]/;

let codes: Uint16Array | undefined;

/** The two GBK bytes of each UTF-16 unit, or 0. The platform only decodes GBK, so this is its decoder in reverse. */
export function gbkCodes(): Uint16Array {
  if (codes) return codes;
  const pairs: number[] = [];
  for (let lead = 0x81; lead <= 0xfe; lead++) {
    for (let trail = 0x40; trail <= 0xfe; trail++) if (trail !== 0x7f) pairs.push((lead << 8) | trail);
  }
  const bytes = new Uint8Array(pairs.length * 3);
  for (const [index, pair] of pairs.entries()) bytes.set([pair >> 8, pair & 0xff, 0x0a], index * 3);

  codes = new Uint16Array(0x10000);
  for (const [index, character] of new TextDecoder('gbk').decode(bytes).split('\n').entries()) {
    if (character.length === 1 && !NOT_IN_PRINTERS.test(character))
      codes[character.charCodeAt(0)] ||= pairs[index] ?? 0;
  }
  return codes;
}

export const isInGbk = (character: string) => character.length === 1 && gbkCodes()[character.charCodeAt(0)] !== 0;

/** ASCII, and with it every command in the text, passes unchanged. What GBK lacks becomes "?". */
export function encodeGbk(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 2);
  let length = 0;
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index);
    const code = unit < 0x80 ? unit : gbkCodes()[unit] || QUESTION_MARK;
    if (code > 0xff) bytes[length++] = code >> 8;
    bytes[length++] = code & 0xff;
  }
  return bytes.subarray(0, length);
}
