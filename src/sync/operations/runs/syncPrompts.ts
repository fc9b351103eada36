import { perTerminal } from '@/core/terminal';

/** What the background sync has to show over the screens. */
export interface SyncPrompts {
  isLoading: boolean;
  isSessionExpired: boolean;
}

export const syncPromptsOf = perTerminal(() => {
  let prompts: SyncPrompts = { isLoading: false, isSessionExpired: false };
  const listeners = new Set<() => void>();
  return {
    get: () => prompts,
    set(changes: Partial<SyncPrompts>) {
      prompts = { ...prompts, ...changes };
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
});
