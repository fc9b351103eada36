const LONGEST_SHORT_TEXT = 48;
const LAST_ASCII = 0x7f;

const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
const CODES_BY_LENGTH = Array.from({ length: LONGEST_SHORT_TEXT + 1 }, (_, length) => Array.from({ length }, () => 0));

/** Most texts are ids and short words, for which a call of the browser's decoder costs several times the work. */
export function textAt(memory: Uint8Array, start: number, length: number): string {
  const codes = CODES_BY_LENGTH[length];
  if (codes) {
    let bits = 0;
    for (let place = 0; place < length; place++) {
      const code = memory[start + place] ?? 0;
      codes[place] = code;
      bits |= code;
    }
    if (bits <= LAST_ASCII) return String.fromCharCode.apply(null, codes);
  }
  return decoder.decode(memory.subarray(start, start + length));
}
