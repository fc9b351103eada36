/*
 * Hands one `Terminal` to the React tree: whole through its context, its `db` through the database
 * provider and its `store` through react-redux, so all three belong together.
 */
import type { ReactNode } from 'react';
import { Provider as StoreProvider } from 'react-redux';
import { AppDatabaseProvider } from './database';
import { type Terminal, TerminalContext } from './terminal';

export function TerminalProvider({ terminal, children }: { terminal: Terminal; children: ReactNode }) {
  return (
    <TerminalContext value={terminal}>
      <AppDatabaseProvider database={terminal.db}>
        <StoreProvider store={terminal.store}>{children}</StoreProvider>
      </AppDatabaseProvider>
    </TerminalContext>
  );
}
