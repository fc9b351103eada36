import { createHmac, randomUUID } from 'node:crypto';
import type { Socket } from 'node:net';
import { asObject, type JsonObject, parseJson } from '../http';

// The kitchen protocol once more, apart from the product's own, so that a mistake made on both its sides still shows.

export const PROTOCOL = { min: 1, max: 1 };

type Side = 'pos' | 'kds';
interface Seal {
  key: Buffer;
  side: Side;
  counts: Record<Side, number>;
}
const seals = new WeakMap<Socket, Seal>();
/** `,"mac":"…"}` in place of the closing brace. */
const TAIL_LENGTH = 74;

/** The ids and nonces are those of one connection: kdsId, posDeviceId, posNonce, kdsNonce. */
export const keyedHash = (purpose: Side | 'session', token: string, ids: readonly string[]) =>
  createHmac('sha256', token)
    .update([purpose, ...ids].join('|'))
    .digest();

/** Every later message on this socket carries a "mac", and is to carry one. */
export function sealSocket(socket: Socket, side: Side, token: string, ids: readonly string[]): void {
  seals.set(socket, { key: keyedHash('session', token, ids), side, counts: { pos: 0, kds: 0 } });
}

function sealed({ key, counts }: Seal, sender: Side, json: string): string {
  const mac = createHmac('sha256', key)
    .update(`${sender}|${counts[sender]++}|${json}`)
    .digest('hex');
  return `${json.slice(0, -1)},"mac":"${mac}"}`;
}

/** Gives the message's id. */
export function sendMessage(socket: Socket, type: string, body: JsonObject, more: JsonObject = {}): string {
  const msgId = randomUUID();
  const text = JSON.stringify({ v: 1, msgId, type, to: '*', sentAt: new Date(), body, ...more });
  const seal = seals.get(socket);
  const json = Buffer.from(seal ? sealed(seal, seal.side, text) : text);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(json.length);
  socket.write(Buffer.concat([length, json]));
  return msgId;
}

export function onMessages(socket: Socket, listener: (message: JsonObject) => void): void {
  let held = Buffer.alloc(0);
  socket.on('error', () => {});
  socket.on('data', (bytes) => {
    held = Buffer.concat([held, bytes]);
    while (held.length >= 4 && held.length >= 4 + held.readUInt32BE()) {
      const end = 4 + held.readUInt32BE();
      const text = held.toString('utf8', 4, end);
      held = held.subarray(end);
      const seal = seals.get(socket);
      const sender = seal?.side === 'pos' ? 'kds' : 'pos';
      if (seal && sealed(seal, sender, `${text.slice(0, -TAIL_LENGTH)}}`) !== text) return void socket.destroy();
      listener(asObject(parseJson(text)));
    }
  });
}
