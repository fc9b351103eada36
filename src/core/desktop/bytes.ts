/** `String.fromCharCode` takes its bytes as arguments, and there is a limit to those. */
const CHUNK_LENGTH = 0x8000;

function toBinaryText(bytes: Uint8Array): string {
  let text = '';
  for (let start = 0; start < bytes.length; start += CHUNK_LENGTH) {
    // Spreading would walk an iterator, which takes several times as long.
    text += Reflect.apply(String.fromCharCode, null, bytes.subarray(start, start + CHUNK_LENGTH));
  }
  return text;
}

function fromBinaryText(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index);
  return bytes;
}

/** Knows "base64", "ascii" and "binary" or "latin1" (one byte a character); any other name means UTF-8. */
export function textToBytes(text: string, encoding = 'utf8'): Uint8Array<ArrayBuffer> {
  if (encoding === 'base64') return fromBinaryText(atob(text.replaceAll('-', '+').replaceAll('_', '/')));
  return ['ascii', 'binary', 'latin1'].includes(encoding) ? fromBinaryText(text) : new TextEncoder().encode(text);
}

export function bytesToText(bytes: Uint8Array, encoding = 'utf8'): string {
  if (encoding === 'base64') return btoa(toBinaryText(bytes));
  if (encoding === 'ascii') return toBinaryText(bytes.map((byte) => byte & 0x7f));
  if (encoding === 'binary' || encoding === 'latin1') return toBinaryText(bytes);
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);
}
