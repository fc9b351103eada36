import type { TcpSocket } from '@/core/desktop';
import { encodeKdsFrame, KdsFrameDecoder } from '../../rules/frames';
import type { KdsSeal } from '../../rules/proof';
import type { KdsEnvelope, KdsIncoming } from '../../rules/protocol';

/** The messages of one connection, on either side. */
export class KdsChannel {
  readonly #decoder = new KdsFrameDecoder();

  constructor(private readonly socket: TcpSocket) {}

  /** From here on, both sides prove each message. */
  seal(seal: KdsSeal): void {
    this.#decoder.seal = seal;
  }

  /** False for a message that is too large for a frame. */
  send(envelope: KdsEnvelope): boolean {
    try {
      this.socket.write(encodeKdsFrame(envelope, this.#decoder.seal));
      return true;
    } catch {
      return false;
    }
  }

  /**
   * Hands over each message that these bytes complete; the first may seal the channel for the second. False when the
   * stream is beyond repair.
   */
  receive(bytes: Uint8Array, handle: (message: KdsIncoming) => void): boolean {
    this.#decoder.add(bytes);
    while (!this.socket.destroyed) {
      let message: KdsIncoming | undefined;
      try {
        message = this.#decoder.next();
      } catch {
        return false;
      }
      if (!message) return true;
      handle(message);
    }
    return true;
  }
}
