/**
 * Turns the bytes of a ZPL job into a list of labels, each a list of placed fields. `readZpl` goes
 * once through the commands: some only change the current place, size, width or text decoding, and
 * `^FD` and `^GF` copy that state into a new field. `^XA` begins an empty label and `^XZ` hands it
 * over.
 */
interface Place {
  x: number;
  y: number;
}

/** What stands on a label. Places and sizes are in dots. */
export type LabelField =
  | (Place & { kind: 'text'; size: number; width: number; text: string })
  | (Place & { kind: 'raster'; bytesPerRow: number; height: number; rows: Uint8Array });

interface ZplReading {
  /** Every command by its name alone: "^FO". */
  commands: string[];
  labels: LabelField[][];
}

export const isZpl = (bytes: Uint8Array) => /^\s*\^XA/.test(new TextDecoder().decode(bytes.subarray(0, 64)));

const UTF_8 = 28;

const fromHex = (digits: string) => Buffer.from(digits, 'hex');

/** Like the printer, it takes every "^" and "~" for a command, also in the middle of a text. */
export function readZpl(bytes: Uint8Array): ZplReading {
  const reading: ZplReading = { commands: [], labels: [] };
  let fields: LabelField[] = [];
  let field = { x: 0, y: 0, size: 10, width: 0 };
  let encoding = 0;
  let isHex = false;

  // The job was read as latin1, one character a byte, so the bytes can be had back. With `^FH` and
  // `^CI28`, "_C3_A9" becomes the bytes C3 A9 and then "é".
  function textOf(data: string): string {
    const raw = isHex ? data.replace(/_([\dA-F]{2})/gi, (_, digits) => fromHex(digits).toString('latin1')) : data;
    return encoding === UTF_8 ? Buffer.from(raw, 'latin1').toString() : raw;
  }

  for (const [, name = '', rest = ''] of Buffer.from(bytes)
    .toString('latin1')
    .matchAll(/([\^~][^^~]{0,2})([^^~]*)/g)) {
    reading.commands.push(name);
    const [first = 0, second = 0] = rest.split(',').map(Number);
    if (name === '^XA') fields = [];
    if (name === '^CI') encoding = first;
    if (name === '^FO') field = { ...field, x: first, y: second };
    // "^A0N,30,20" splits into N, 30 and 20, so the size is the second value, 30.
    if (name === '^A0') field = { ...field, size: second };
    if (name === '^FB') field = { ...field, width: first };
    if (name === '^FH') isHex = true;
    if (name === '^FS') isHex = false;
    if (name === '^FD') fields.push({ kind: 'text', ...field, text: textOf(rest) });
    if (name === '^GF') {
      // "^GFA,8,8,1,…" has a length of 8 and 1 byte a row, which makes 8 rows; the hex digits are
      // the fifth part.
      const [, , length = 0, bytesPerRow = 1] = rest.split(',').map(Number);
      const rows = fromHex(rest.split(',')[4] ?? '');
      fields.push({ kind: 'raster', x: field.x, y: field.y, bytesPerRow, height: length / bytesPerRow, rows });
    }
    // A label without any field is left out.
    if (name === '^XZ' && fields.length > 0) reading.labels.push(fields);
  }
  return reading;
}
