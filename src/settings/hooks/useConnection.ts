/*
 * Gives the settings page two live views: the machine's network details, read again at intervals,
 * and whether the realtime socket is connected, which follows the socket's own events.
 */
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { deviceInfo, getLocalIpv4 } from '@/core/desktop';
import { useTerminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { type Connection, connectionOf } from '../rules/connection';

/** The system tells nobody of a new address or cable. */
const LOOK_AGAIN_MS = 5000;

async function readConnection() {
  // Read in parallel; if one of the three fails, the whole reading does.
  const [interfaces, address, macAddress] = await Promise.all([
    deviceInfo.getNetworkInterfaces(),
    getLocalIpv4(),
    deviceInfo.getMacAddress(),
  ]);
  return { ...connectionOf(interfaces, address), macAddress };
}

/** Nothing until the shell has answered. While `isWatched`, it follows the machine. */
export function useConnection(isWatched: boolean) {
  const { backend } = useTerminal();
  const [connection, setConnection] = useState<Connection & { macAddress: string }>();
  useEffect(() => {
    if (!isWatched) return;
    const look = () => void readConnection().then(setConnection);
    // The first look is immediate, or the page would stay empty for a whole interval.
    look();
    void backend.checkNetwork();
    // What `every` returns serves as the effect's cleanup when watching ends.
    return every(LOOK_AGAIN_MS, look);
  }, [backend, isWatched]);
  return connection;
}

export function useIsRealtimeConnected(): boolean {
  const socket = useTerminal().backend.realtimeSocket;
  // A stable function keeps React from subscribing anew on each render; it changes only with the
  // socket.
  const subscribe = useCallback(
    (onChange: () => void) => {
      socket.on('connect', onChange).on('disconnect', onChange);
      return () => void socket.off('connect', onChange).off('disconnect', onChange);
    },
    [socket],
  );
  return useSyncExternalStore(subscribe, () => socket.connected);
}
