import { SHARED_SCHEMA } from '@/core/sharedSchema';
import { SET_COMPANY_SCHEMA } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { NO_OUTLETS_FAILURE } from '@/sync/operations/masterData/masterTables';
import { handleBootstrapAuthSyncSupabase } from '@/sync/operations/runs/fullPull';
import { lookUpCompany } from './outletLogin';
import { registerUserCompany, seedAppPublicDefaults } from './signUp';

/** A sign-up that broke off early leaves an account without a company. One that was made otherwise waits for its own. */
async function findOrMakeCompany({ backend, store }: Terminal): Promise<boolean> {
  const { userId } = store.getState().outletAuth;
  const lookUp = () => lookUpCompany(backend, userId);
  const makeFor = (title: string) => registerUserCompany(backend, userId, title).then(lookUp);
  const { data } = await backend.supabaseClient.auth.getSession();
  const signedUpAs: unknown = data.session?.user.user_metadata.name;
  const found = (await lookUp()) ?? (signedUpAs ? await makeFor(String(signedUpAs)) : null);
  const [companySchema, companyName] = [found?.company_schema ?? '', found?.companies?.title ?? ''];
  if (store.getState().outletAuth.userId !== userId) return false;
  store.dispatch(SET_COMPANY_SCHEMA({ companySchema, companyName }));
  return companySchema !== '';
}

/** Pulls what the operator login needs, and makes up for what a sign-up that broke off has left undone. */
export async function runBootstrapPull(terminal: Terminal): Promise<boolean> {
  if (!terminal.store.getState().outletAuth.companySchema) {
    const hasCompany = await findOrMakeCompany(terminal).catch((error) => {
      console.error('The account has no company:', error);
      return false;
    });
    if (!hasCompany) return false;
  }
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
