import type { WebSocket } from 'ws';
import { openSession, type SessionHost } from '../session';
import type { PageKeeper } from '../window/pageKeeper';

interface Links {
  accept(socket: WebSocket): void;
  /** Settles when every page's sockets and web views are gone. */
  close(): Promise<void>;
}

/** One page is served at a time: a new link ends the one before it, whose late calls must not arrive. */
export function createLinks(host: SessionHost, keeper: Pick<PageKeeper, 'linkChanged' | 'pageSpoke'>): Links {
  let endCurrent: (() => void) | undefined;
  let disposed: Promise<unknown> = Promise.resolve();

  return {
    accept(socket) {
      endCurrent?.();
      const session = openSession(host, (frame) => socket.send(frame));
      const end = () => {
        endCurrent = undefined;
        socket.removeAllListeners('message').removeAllListeners('close').terminate();
        disposed = Promise.all([disposed, session.dispose()]);
        keeper.linkChanged(false);
      };
      socket.on('message', keeper.pageSpoke).on('message', session.receive).on('close', end);
      socket.on('error', (error) => host.log('error', 'link', error.message));
      endCurrent = end;
      keeper.linkChanged(true);
    },
    async close() {
      endCurrent?.();
      await disposed;
    },
  };
}
