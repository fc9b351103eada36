/** A text on a label. Places and sizes are in dots. */
export interface LabelField {
  x: number;
  y: number;
  size: number;
  width: number;
  text: string;
}

interface ZplReading {
  /** Every command by its name alone: "^FO". */
  commands: string[];
  labels: LabelField[][];
}

export const isZpl = (bytes: Uint8Array) => /^\s*\^XA/.test(new TextDecoder().decode(bytes.subarray(0, 64)));

/** Like the printer, it takes every "^" and "~" for a command, also in the middle of a text. */
export function readZpl(bytes: Uint8Array): ZplReading {
  const reading: ZplReading = { commands: [], labels: [] };
  let fields: LabelField[] = [];
  let field = { x: 0, y: 0, size: 10, width: 0 };
  for (const [, name = '', rest = ''] of new TextDecoder().decode(bytes).matchAll(/([\^~][^^~]{0,2})([^^~]*)/g)) {
    reading.commands.push(name);
    const [first = 0, second = 0] = rest.split(',').map(Number);
    if (name === '^XA') fields = [];
    if (name === '^FO') field = { ...field, x: first, y: second };
    if (name === '^A0') field = { ...field, size: second };
    if (name === '^FB') field = { ...field, width: first };
    if (name === '^FD') fields.push({ ...field, text: rest });
    if (name === '^XZ' && fields.length > 0) reading.labels.push(fields);
  }
  return reading;
}
