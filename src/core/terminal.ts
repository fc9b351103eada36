import { createContext, useContext } from 'react';
import type { Backend } from './backend';
import type { Database } from './database';
import type { BuildConfig } from './desktop/shellInterface';
import type { KeyValueStorage } from './desktop/storage';
import type { AppStore, PersistedStore } from './store';

/** All that operations work on. The page has one; a test may have several. */
export interface Terminal {
  readonly db: Database;
  readonly store: AppStore;
  /** The store saves itself a moment after each change. This is for a step that must not come before that. */
  readonly persistence: Pick<PersistedStore, 'flush'>;
  readonly backend: Backend;
  readonly storage: KeyValueStorage;
  /** The settings of this start. */
  readonly config: Readonly<BuildConfig>;
  /** For every request that is not the back end's. */
  readonly fetch: typeof fetch;
  now(): Date;
}

export const TerminalContext = createContext<Terminal | null>(null);

export function useTerminal(): Terminal {
  const terminal = useContext(TerminalContext);
  if (!terminal) throw new Error('useTerminal needs a TerminalProvider above it');
  return terminal;
}

/** For what an area keeps between calls (queues, subscribers, timers): made at first use, once for each terminal. */
export function perTerminal<State extends object, Owner extends Pick<Terminal, 'db'> = Pick<Terminal, 'db'>>(
  create: (terminal: Owner) => State,
): (terminal: Owner) => State {
  const states = new WeakMap<Database, State>();
  return (terminal) => {
    const state = states.get(terminal.db) ?? create(terminal);
    states.set(terminal.db, state);
    return state;
  };
}
