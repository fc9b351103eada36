import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import { NO_OUTLETS_FAILURE } from '@/sync/operations/masterData/masterTables';
import { handleBootstrapAuthSyncSupabase } from '@/sync/operations/runs/fullPull';
import { seedAppPublicDefaults } from './signUp';

/** Pulls what the operator login needs. An account that its sign-up left without an outlet gets one now. */
export async function runBootstrapPull(terminal: Terminal): Promise<boolean> {
  const { companySchema, companyName, userId } = terminal.store.getState().outletAuth;
  // Only the back end's own word counts: after a failed request there is no outlet here either.
  let hasNoOutlet = false;
  const succeeded = await handleBootstrapAuthSyncSupabase(terminal, {
    onState({ errorMsgSync }) {
      hasNoOutlet ||= errorMsgSync === NO_OUTLETS_FAILURE;
    },
  });
  if (!hasNoOutlet || companySchema !== SHARED_SCHEMA) return succeeded;
  return (
    (await seedAppPublicDefaults(terminal.backend, userId, companyName)) && handleBootstrapAuthSyncSupabase(terminal)
  );
}
