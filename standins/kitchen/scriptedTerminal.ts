import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { connect } from 'node:net';
import { asObject, type JsonObject } from '../http';
import { keyedHash, onMessages, PROTOCOL, sealSocket, sendMessage } from './wire';

const posDeviceId = 'dev-till';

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

  /** Says hello with this token or code, or whatever else is given, and gives the answer. */
  function hello(credential: JsonObject): Promise<JsonObject> {
    send('hello', { posDeviceId, posName: 'Till', appVersion: '1.0.0', protocol: PROTOCOL, caps: [], ...credential });
    return next();
  }

  return {
    send,
    next,
    unread: () => unread,
    hello,
    /** Lets the screen prove itself, and gives the answer to a hello that proves the terminal. */
    async helloProven(token: string): Promise<JsonObject> {
      const posNonce = randomUUID();
      send('probe', { posDeviceId, nonce: posNonce });
      const { kdsId, nonce, proof } = asObject((await next()).body);
      const ids = [`${kdsId}`, posDeviceId, posNonce, `${nonce}`];
      if (proof !== keyedHash('kds', token, ids).toString('hex')) throw new Error('The screen does not know the token');
      const answer = hello({ proof: keyedHash('pos', token, ids).toString('hex') });
      sealSocket(socket, 'pos', token, ids);
      return answer;
    },
    sendBytes: (...bytes: number[]) => void socket.write(Buffer.from(bytes)),
    closed,
    close: () => void socket.destroy(),
  };
}
