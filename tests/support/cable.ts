/*
 * Puts a local relay in front of the back end and another in front of the realtime server, and
 * hands out their addresses as settings for one terminal. Both share one flag and one set of
 * sockets, so pulling the cable ends all open connections and turns new ones away. Plugging in
 * admits new connections but does not revive old ones.
 */
import net from 'node:net';
import type { Standins } from '@standins/index';
import { serveTcp } from './localServers';

/** One terminal's own way to the back end and the realtime server, so that it alone can lose them. */
export async function layCable(world: Standins) {
  const sockets = new Set<net.Socket>();
  let isPlugged = true;

  async function leadTo(origin: string): Promise<string> {
    const { hostname, port } = new URL(origin);
    const entry = await serveTcp((near) => {
      if (!isPlugged) return void near.destroy();
      const far = net.connect(Number(port), hostname);
      const hangUp = () => {
        for (const end of [near, far]) end.destroy();
      };
      // An error without a listener would end the whole process.
      for (const end of [near, far]) end.setNoDelay().on('error', hangUp);
      sockets.add(near);
      near.on('close', () => {
        sockets.delete(near);
        hangUp();
      });
      near.pipe(far).pipe(near);
    });
    return `http://127.0.0.1:${entry}`;
  }

  return {
    /** For `runTerminal`. */
    env: { PUBLIC_SUPABASE_URL: await leadTo(world.backend), REALTIME_URL: await leadTo(world.realtime) },
    pull() {
      isPlugged = false;
      for (const socket of sockets) socket.destroy();
    },
    plugIn() {
      isPlugged = true;
    },
  };
}
