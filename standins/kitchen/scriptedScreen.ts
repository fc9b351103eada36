import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { asObject, type JsonObject } from '../http';
import { keyedHash, onMessages, PROTOCOL, sealSocket, sendMessage } from './wire';

export interface ScreenScript {
  kdsId: string;
  pairCode: string;
  /** Takes connections and says nothing. */
  isSilent?: boolean;
  /** Keeps its acknowledgements until `acknowledgeNext`. */
  isLate?: boolean;
  /** The reason with which it answers every hello. */
  refusal?: string;
  /** Cannot prove that it knows the token. */
  isOlder?: boolean;
  /** Says "welcome" to whoever connects. */
  isEager?: boolean;
  /** What it takes for the token. */
  token: string;
}

/** A kitchen screen, on a free loopback port unless a place is named, that does as its `script` says at the time, and keeps what it hears. */
export async function startScriptedScreen(changes: Partial<ScreenScript> = {}, ip = '127.0.0.1', port = 0) {
  const script: ScreenScript = { kdsId: 'dev-scripted', pairCode: '012345', token: '5c'.repeat(24), ...changes };
  const heard: JsonObject[] = [];
  const sockets = new Set<Socket>();
  const lateAcks: (() => void)[] = [];
  /** The ids and nonces of each connection that asked for a proof. */
  const handshakes = new Map<Socket, string[]>();

  function prove(socket: Socket, { posDeviceId, nonce }: JsonObject): JsonObject {
    if (script.isOlder || !nonce) return {};
    const kdsNonce = randomUUID();
    const ids = [script.kdsId, `${posDeviceId}`, `${nonce}`, kdsNonce];
    handshakes.set(socket, ids);
    return { nonce: kdsNonce, proof: keyedHash('kds', script.token, ids).toString('hex') };
  }

  function answer(socket: Socket, { type, msgId = null, body: sent }: JsonObject) {
    const body = asObject(sent);
    const identity = { kdsId: script.kdsId, name: 'Wok 炒', stations: ['Kitchen'], role: 'prep', protocol: PROTOCOL };
    if (type === 'probe') {
      sendMessage(socket, 'info', { ...identity, appVersion: '1.0.0', ...prove(socket, body) });
    }
    if (type === 'ping') sendMessage(socket, 'pong', { pingId: body.pingId ?? '' });
    if (type === 'ticket.upsert') {
      const ack = { msgId, ticketId: body.ticketId ?? null, rev: body.rev ?? null, applied: true };
      lateAcks.push(() => sendMessage(socket, 'ack', ack));
      if (!script.isLate) lateAcks.pop()?.();
    }
    if (type !== 'hello') return;
    const ids = handshakes.get(socket);
    const isProven = ids !== undefined && body.proof === keyedHash('pos', script.token, ids).toString('hex');
    if (isProven) sealSocket(socket, 'kds', script.token, ids);
    const isReturning = isProven || body.token === script.token;
    const objection = body.pairCode ? body.pairCode !== script.pairCode && 'wrong_code' : !isReturning && 'revoked';
    const reason = script.refusal ?? objection;
    if (reason) {
      sendMessage(socket, 'denied', { reason });
      return void socket.end();
    }
    sendMessage(socket, 'welcome', { ...identity, caps: [], ...(!isReturning && { token: script.token }) });
    if (isReturning) sendMessage(socket, 'sync.response', { revs: {}, statuses: [] });
  }

  const server = createServer((socket) => {
    sockets.add(socket.once('close', () => sockets.delete(socket)));
    if (script.isEager) sendMessage(socket, 'welcome', { kdsId: script.kdsId });
    onMessages(socket, (message) => {
      heard.push(message);
      if (!script.isSilent) answer(socket, message);
    });
  });
  await once(server.listen(port, ip), 'listening');

  function hangUp() {
    for (const socket of sockets) socket.destroy();
  }
  return {
    address: { ip, port: (server.address() as AddressInfo).port },
    script,
    heard: (type: string) => heard.filter((message) => message.type === type),
    acknowledgeNext: () => lateAcks.shift()?.(),
    tell(type: string, body: JsonObject) {
      for (const socket of sockets) sendMessage(socket, type, body);
    },
    hangUp,
    stop() {
      server.close();
      hangUp();
    },
  };
}
