import { parseJson } from '@/core/json';
import { type KdsEnvelope, type KdsIncoming, readIncoming } from './protocol';

export const KDS_MAX_FRAME_BYTES = 512 * 1024;
const PREFIX_BYTES = 4;

/** The length of the JSON text in bytes, big-endian, and that text. Throws when it is over the limit. */
export function encodeKdsFrame(envelope: KdsEnvelope): Uint8Array {
  const body = new TextEncoder().encode(JSON.stringify(envelope));
  if (body.length > KDS_MAX_FRAME_BYTES) throw new Error(`KDS frame too large (${body.length} bytes)`);
  const frame = new Uint8Array(PREFIX_BYTES + body.length);
  new DataView(frame.buffer).setUint32(0, body.length);
  frame.set(body, PREFIX_BYTES);
  return frame;
}

export class KdsFrameDecoder {
  #pieces: Uint8Array[] = [];
  #held = 0;
  /** Fewer bytes than this are no whole frame. */
  #needed = PREFIX_BYTES;

  /** The messages that these bytes complete; a frame that holds none is skipped. Throws when the stream is beyond repair. */
  push(chunk: Uint8Array): KdsIncoming[] {
    this.#pieces.push(chunk);
    this.#held += chunk.length;
    const messages: KdsIncoming[] = [];
    if (this.#held < this.#needed) return messages;

    let bytes = this.#join();
    while (bytes.length >= PREFIX_BYTES) {
      const length = new DataView(bytes.buffer, bytes.byteOffset).getUint32(0);
      if (length > KDS_MAX_FRAME_BYTES) throw new Error('KDS stream out of sync');
      this.#needed = PREFIX_BYTES + length;
      if (bytes.length < this.#needed) break;
      const message = readIncoming(parseJson(new TextDecoder().decode(bytes.subarray(PREFIX_BYTES, this.#needed))));
      if (message) messages.push(message);
      bytes = bytes.subarray(this.#needed);
      this.#needed = PREFIX_BYTES;
    }
    this.#pieces = [bytes];
    this.#held = bytes.length;
    return messages;
  }

  #join(): Uint8Array {
    const bytes = new Uint8Array(this.#held);
    let offset = 0;
    for (const piece of this.#pieces) {
      bytes.set(piece, offset);
      offset += piece.length;
    }
    return bytes;
  }
}
