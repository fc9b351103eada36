import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { randomDigits } from '@/core/random';
import type { KdsScreenInfo } from './bodies';

// Anybody on the network can answer in a screen's or a till's place. So each shows that it knows the pairing token,
// without telling it, before the other trusts it. The nonces are fresh: what was overheard serves nobody later.

export type KdsSide = 'pos' | 'kds';

export interface KdsHandshake {
  kdsId: string;
  posDeviceId: string;
  posNonce: string;
  kdsNonce: string;
}

const NONCE_DIGITS = 32;
const MAC_TAIL_BYTES = ',"mac":""}'.length + 2 * sha256.outputLen;
const CLOSING_BRACE = 0x7d;

export const newNonce = () => randomDigits(NONCE_DIGITS, 16);

function keyedHash(purpose: KdsSide | 'session', token: string, handshake: KdsHandshake): Uint8Array {
  const { kdsId, posDeviceId, posNonce, kdsNonce } = handshake;
  const text = [purpose, kdsId, posDeviceId, posNonce, kdsNonce].join('|');
  return hmac(sha256, utf8ToBytes(token), utf8ToBytes(text));
}

export const proofOf = (side: KdsSide, token: string, handshake: KdsHandshake) =>
  bytesToHex(keyedHash(side, token, handshake));

/** Takes the same time wherever they differ. */
export function isSameSecret(a: string, b: string): boolean {
  let difference = a.length ^ b.length;
  for (let index = 0; index < a.length; index++) difference |= a.charCodeAt(index) ^ b.charCodeAt(index);
  return difference === 0;
}

/**
 * Ends each message of a proven connection with a "mac", so that whoever stands between the two can neither change nor
 * repeat nor invent one.
 */
export class KdsSeal {
  /** By how many bytes it lengthens a message. */
  static readonly bytes = MAC_TAIL_BYTES - 1;
  readonly #key: Uint8Array;
  readonly #counts = { pos: 0, kds: 0 };

  constructor(
    private readonly side: KdsSide,
    token: string,
    handshake: KdsHandshake,
  ) {
    this.#key = keyedHash('session', token, handshake);
  }

  /** What takes the place of the closing brace of the next message from here. */
  tailFor(json: Uint8Array): Uint8Array {
    return utf8ToBytes(this.#nextTail(this.side, json));
  }

  /** Whether this is the other side's next message. */
  fits(sealed: Uint8Array): boolean {
    const json = sealed.slice(0, Math.max(1, sealed.length - KdsSeal.bytes));
    const tail = new TextDecoder().decode(sealed.subarray(json.length - 1));
    json[json.length - 1] = CLOSING_BRACE;
    return isSameSecret(tail, this.#nextTail(this.side === 'pos' ? 'kds' : 'pos', json));
  }

  #nextTail(sender: KdsSide, json: Uint8Array): string {
    const count = this.#counts[sender]++;
    const mac = hmac
      .create(sha256, this.#key)
      .update(utf8ToBytes(`${sender}|${count}|`))
      .update(json)
      .digest();
    return `,"mac":"${bytesToHex(mac)}"}`;
  }
}

/**
 * Who answers a till's challenge: its screen, one of that name that is too old to prove it, one that does not know the
 * token, or another.
 */
export type KdsVerdict = 'proven' | 'unproven' | 'revoked' | 'another screen';

/** What a till asks whoever answers at its screen's address. */
export function challengeScreen({ kdsId, token }: { kdsId: string; token: string }, posDeviceId: string) {
  const posNonce = newNonce();
  const handshakeWith = ({ nonce: kdsNonce }: KdsScreenInfo) => ({ kdsId, posDeviceId, posNonce, kdsNonce });
  return {
    probe: { posDeviceId, nonce: posNonce },
    judge(info: KdsScreenInfo): KdsVerdict {
      if (info.kdsId !== kdsId) return 'another screen';
      if (!info.nonce) return 'unproven';
      return isSameSecret(info.proof, proofOf('kds', token, handshakeWith(info))) ? 'proven' : 'revoked';
    },
    /** For the screen that has proven itself. */
    answer: (info: KdsScreenInfo) => ({
      proof: proofOf('pos', token, handshakeWith(info)),
      seal: new KdsSeal('pos', token, handshakeWith(info)),
    }),
  };
}
