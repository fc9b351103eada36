import { randomUUID } from 'node:crypto';
import net from 'node:net';
import { toFailure } from '@/core/desktop/link/frames';
import type { Emit, TcpEndpoints } from '@/core/desktop/shellInterface';
import type { PageService } from './service';

const LINGER_MS = 5000;
/** From one address. Each costs the page a moment, and a stranger can open thousands. */
const CONNECTIONS_PER_SECOND = 20;

function endpointsOf({ remoteAddress, remotePort, localAddress, localPort }: net.Socket): TcpEndpoints {
  return { remoteAddress, remotePort, localAddress, localPort };
}

/**
 * Closing a socket that still receives, such as a printer's status bytes, resets the connection, and the peer drops
 * what it has not read yet. So it sends its end and goes on reading until the peer closes too.
 */
function closeGracefully(socket: net.Socket): void {
  if (socket.connecting) return void socket.destroy();
  const linger = setTimeout(() => socket.destroy(), LINGER_MS).unref();
  socket.once('close', () => clearTimeout(linger));
  socket.removeAllListeners('data').resume().end();
}

/** Whether an address has opened more connections within a second than the page should hear of. */
function createFloodGate(): (address?: string) => boolean {
  const counts = new Map<string, number>();
  return (address = '') => {
    const count = (counts.get(address) ?? 0) + 1;
    counts.set(address, count);
    if (count === 1) setTimeout(() => counts.delete(address), 1000).unref();
    return count > CONNECTIONS_PER_SECOND;
  };
}

export function createTcpService(emit: Emit): PageService<'tcp'> {
  const sockets = new Map<string, net.Socket>();
  const servers = new Map<string, net.Server>();

  const adopt = (id: string, socket: net.Socket) => {
    sockets.set(id, socket);
    socket
      .on('connect', () => emit('tcp', id, { type: 'connect', endpoints: endpointsOf(socket) }))
      .on('data', (bytes) => {
        // What follows gathers here, and then with the system and the peer, until the page has dealt with these.
        socket.pause();
        emit('tcp', id, { type: 'data', bytes });
      })
      .on('timeout', () => emit('tcp', id, { type: 'timeout' }))
      .on('error', (error) => emit('tcp', id, { type: 'error', failure: toFailure(error) }))
      .on('close', () => {
        sockets.delete(id);
        emit('tcp', id, { type: 'close' });
      });
  };
  const close = (id: string) => {
    const socket = sockets.get(id);
    sockets.delete(id);
    if (socket) closeGracefully(socket);
  };
  const stopListening = (id: string) => {
    servers.get(id)?.close();
    servers.delete(id);
  };

  return {
    calls: {
      'tcp:connect': (id, target) => adopt(id, net.connect({ ...target, noDelay: true })),
      'tcp:write': (id, bytes) =>
        new Promise((resolve, reject) => {
          const socket = sockets.get(id);
          if (!socket) return reject(new Error('The socket is closed'));
          // Node reports success for a write that was cut off by the end of its socket.
          socket.write(bytes, (error) =>
            error || socket.destroyed
              ? reject(error ?? socket.errored ?? new Error('The socket is closed'))
              : resolve(),
          );
        }),
      'tcp:read-on'(id) {
        const socket = sockets.get(id);
        // A paused socket gives all that it has gathered in one "data" event.
        if (socket?.read() === null) socket.resume();
      },
      'tcp:set-timeout': (id, milliseconds) => void sockets.get(id)?.setTimeout(milliseconds),
      'tcp:end': (id) => void sockets.get(id)?.end(),
      'tcp:close': close,
      'tcp:listen'(id, place) {
        const isFlooded = createFloodGate();
        const server = net.createServer({ noDelay: true }, (socket) => {
          if (isFlooded(socket.remoteAddress)) return void socket.destroy();
          const socketId = randomUUID();
          emit('tcp', id, { type: 'connection', socketId, endpoints: endpointsOf(socket) });
          adopt(socketId, socket);
        });
        server
          .on('error', (error) => emit('tcp', id, { type: 'error', failure: toFailure(error) }))
          .on('close', () => emit('tcp', id, { type: 'close' }))
          .listen(place, () => {
            const { address, port } = server.address() as net.AddressInfo;
            emit('tcp', id, { type: 'listening', address, port });
          });
        servers.set(id, server);
      },
      'tcp:stop-listening': stopListening,
    },
    dispose() {
      [...servers.keys()].forEach(stopListening);
      [...sockets.keys()].forEach(close);
    },
  };
}
