/*
 * Gives a component the terminal's sync prompts, redrawn as they change, together with three
 * actions already bound to that terminal.
 */
import { useSyncExternalStore } from 'react';
import { useTerminal } from '@/core/terminal';
import { explainStuckSales } from '../operations/runs/fullPush';
import { dismissSessionPrompt, restoreSession } from '../operations/runs/sessionExpiry';
import { syncPromptsOf } from '../operations/runs/syncPrompts';

export function useSyncPrompts() {
  const terminal = useTerminal();
  const { subscribe, get } = syncPromptsOf(terminal);
  // The actions come after the spread, so they win over a prompt field of the same name.
  return {
    ...useSyncExternalStore(subscribe, get),
    restoreSession: (password: string) => restoreSession(terminal, password),
    dismissSessionPrompt: () => dismissSessionPrompt(terminal),
    explainStuckSales: () => explainStuckSales(terminal),
  };
}
