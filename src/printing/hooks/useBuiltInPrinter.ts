import { useEffect, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import { type BuiltInState, readBuiltInState } from '../operations/builtInPrinter';
import { devicesOf } from '../operations/devices';

const POLL_MS = 5000;

/** The state of the built-in printer, kept current. Nothing on a terminal that has none, which is asked only once. */
export function useBuiltInPrinter(): BuiltInState | undefined {
  const { builtIn } = devicesOf(useTerminal());
  const [state, setState] = useState<BuiltInState>();

  useEffect(() => {
    let isWatching = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    async function read() {
      const latest = await readBuiltInState(builtIn);
      if (!isWatching) return;
      setState(latest.isPresent ? latest : undefined);
      if (latest.isPresent) timer = setTimeout(read, POLL_MS);
    }
    void read();
    return () => {
      isWatching = false;
      clearTimeout(timer);
    };
  }, [builtIn]);

  return state;
}
