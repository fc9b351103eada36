import { createListeners } from '@/core/listeners';
import { perTerminal } from '@/core/terminal';

/** What the background sync has to show over the screens. */
interface SyncPrompts {
  isLoading: boolean;
  isSessionExpired: boolean;
  /** The last push left sales behind although there was a network. */
  isPushStuck: boolean;
  /** What that push failed with. */
  pushFailure: string;
}

export const syncPromptsOf = perTerminal(() => {
  let prompts: SyncPrompts = { isLoading: false, isSessionExpired: false, isPushStuck: false, pushFailure: '' };
  const listeners = createListeners();
  return {
    get: () => prompts,
    set(changes: Partial<SyncPrompts>) {
      prompts = { ...prompts, ...changes };
      listeners.tell();
    },
    subscribe: listeners.add,
  };
});
