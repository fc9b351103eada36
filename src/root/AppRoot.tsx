/*
 * Joins the startup splash to the application. The terminal may arrive later than the first
 * render; App then mounts under the splash, and the splash's end lets its screens in.
 */
import { useCallback, useState } from 'react';
import { TerminalProvider } from '@/core/TerminalProvider';
import type { Terminal } from '@/core/terminal';
import { App } from './App';
import { StartupSplash } from './StartupSplash';

/** The splash alone until there is a terminal. */
export function AppRoot({ terminal }: { terminal?: Terminal }) {
  const [isSplashOver, setSplashOver] = useState(false);
  // Must stay the same function between renders: the splash's timer effect depends on it, and a
  // new one would start the time over.
  const endSplash = useCallback(() => setSplashOver(true), []);
  return (
    <>
      {!isSplashOver && <StartupSplash isReady={terminal !== undefined} onEnd={endSplash} />}
      {terminal && (
        <TerminalProvider terminal={terminal}>
          <App isSplashOver={isSplashOver} />
        </TerminalProvider>
      )}
    </>
  );
}
