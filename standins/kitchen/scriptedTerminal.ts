import { once } from 'node:events';
import { connect } from 'node:net';
import { asObject, type JsonObject } from '../http';
import { onMessages, PROTOCOL, sendMessage } from './wire';

/** A selling terminal's connection to a kitchen screen, which says only what it is told to. */
export async function connectScriptedTerminal(host: string, port = 9310) {
  const socket = connect({ host, port });
  const unread: JsonObject[] = [];
  let wake = () => {};
  onMessages(socket, (message) => {
    unread.push(message);
    wake();
  });
  const closed = new Promise<void>((resolve) => socket.once('close', () => resolve()));
  await once(socket, 'connect');

  /** The screen's next message. */
  async function next(): Promise<JsonObject> {
    while (unread.length === 0) await new Promise<void>((resolve) => (wake = resolve));
    return asObject(unread.shift());
  }
  const send = (type: string, body: JsonObject, more?: JsonObject) => sendMessage(socket, type, body, more);

  return {
    send,
    next,
    unread: () => unread,
    /** Says hello with this token or code, or whatever else is given, and gives the answer. */
    hello(proof: JsonObject): Promise<JsonObject> {
      const identity = { posDeviceId: 'dev-till', posName: 'Till', appVersion: '1.0.0' };
      send('hello', { ...identity, protocol: PROTOCOL, caps: [], ...proof });
      return next();
    },
    sendBytes: (...bytes: number[]) => void socket.write(Buffer.from(bytes)),
    closed,
    close: () => void socket.destroy(),
  };
}
