import { parseJson } from '@/core/json';
import { KdsSeal } from './proof';
import { type KdsEnvelope, type KdsIncoming, readIncoming } from './protocol';

export const KDS_MAX_FRAME_BYTES = 512 * 1024;
const PREFIX_BYTES = 4;

/** The length of the JSON text in bytes, big-endian, and that text. Throws when it is over the limit. */
export function encodeKdsFrame(envelope: KdsEnvelope, seal?: KdsSeal): Uint8Array {
  const json = new TextEncoder().encode(JSON.stringify(envelope));
  const length = json.length + (seal ? KdsSeal.bytes : 0);
  if (length > KDS_MAX_FRAME_BYTES) throw new Error(`KDS frame too large (${length} bytes)`);
  const frame = new Uint8Array(PREFIX_BYTES + length);
  new DataView(frame.buffer).setUint32(0, length);
  frame.set(json, PREFIX_BYTES);
  if (seal) frame.set(seal.tailFor(json), PREFIX_BYTES + json.length - 1);
  return frame;
}

export class KdsFrameDecoder {
  /** Once it is set, a message without it is no better than a broken stream. */
  seal?: KdsSeal;
  #pieces: Uint8Array[] = [];
  #held = 0;
  /** Fewer bytes than this are no whole frame. */
  #needed = PREFIX_BYTES;

  add(bytes: Uint8Array): void {
    this.#pieces.push(bytes);
    this.#held += bytes.length;
  }

  /** The next whole message, if there is one; a frame that holds none is skipped. Throws when the stream is beyond repair. */
  next(): KdsIncoming | undefined {
    while (this.#held >= this.#needed) {
      const bytes = this.#join();
      const length = new DataView(bytes.buffer, bytes.byteOffset).getUint32(0);
      if (length > KDS_MAX_FRAME_BYTES) throw new Error('KDS stream out of sync');
      this.#needed = PREFIX_BYTES + length;
      if (bytes.length < this.#needed) return undefined;

      const frame = bytes.subarray(PREFIX_BYTES, this.#needed);
      this.#keep(bytes.subarray(this.#needed));
      if (this.seal?.fits(frame) === false) throw new Error('KDS message not from the paired device');
      const message = readIncoming(parseJson(new TextDecoder().decode(frame)));
      if (message) return message;
    }
    return undefined;
  }

  #keep(rest: Uint8Array): void {
    this.#pieces = [rest];
    this.#held = rest.length;
    this.#needed = PREFIX_BYTES;
  }

  /** Each piece is copied once, however many a frame comes in. */
  #join(): Uint8Array {
    const [first] = this.#pieces;
    if (first && this.#pieces.length === 1) return first;
    const bytes = new Uint8Array(this.#held);
    let offset = 0;
    for (const piece of this.#pieces) {
      bytes.set(piece, offset);
      offset += piece.length;
    }
    this.#pieces = [bytes];
    return bytes;
  }
}
