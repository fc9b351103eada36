import { once } from 'node:events';
import http from 'node:http';
import net from 'node:net';
import { onTestFinished } from 'vitest';

/** Listens on a free loopback port until the test ends. */
async function listen(server: net.Server): Promise<number> {
  const sockets: net.Socket[] = [];
  // A program that ends with bytes unread resets its connections.
  server.on('connection', (socket) => sockets.push(socket.on('error', () => {})));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    server.close();
    for (const socket of sockets) socket.destroy();
  });
  return (server.address() as net.AddressInfo).port;
}

/** Gives the origin. */
export const serveHttp = async (handler: http.RequestListener) =>
  `http://127.0.0.1:${await listen(http.createServer(handler))}`;

/** Gives the port. With `allowHalfOpen`, connections that the other side has ended stay open. */
export const serveTcp = (onConnection: (socket: net.Socket) => void, allowHalfOpen = false) =>
  listen(net.createServer({ allowHalfOpen }, onConnection));

/** A port on which nobody listens. */
export async function closedPort(): Promise<number> {
  const server = net.createServer();
  const port = await listen(server);
  await once(server.close(), 'close');
  return port;
}
