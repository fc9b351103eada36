import { randomUUID } from 'node:crypto';
import type { Socket } from 'node:net';
import { asObject, type JsonObject, parseJson } from '../http';

// The kitchen protocol once more, apart from the product's own, so that a mistake made on both its sides still shows.

export const PROTOCOL = { min: 1, max: 1 };

/** Gives the message's id. */
export function sendMessage(socket: Socket, type: string, body: JsonObject, more: JsonObject = {}): string {
  const msgId = randomUUID();
  const json = Buffer.from(JSON.stringify({ v: 1, msgId, type, to: '*', sentAt: new Date(), body, ...more }));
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
      const message = asObject(parseJson(held.toString('utf8', 4, end)));
      held = held.subarray(end);
      listener(message);
    }
  });
}
