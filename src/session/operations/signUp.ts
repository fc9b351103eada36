import { isAuthRetryableFetchError } from '@supabase/supabase-js';
import { type Backend, OfflineGuardError } from '@/core/backend';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import type { Registration } from '../rules/registration';
import { lookUpCompany, reasonFor } from './outletLogin';

const ALREADY_REGISTERED = /already (been )?registered|already exists/i;

export async function registerUserCompany(backend: Backend, userId: string, companyTitle: string): Promise<void> {
  const { error } = await backend.supabaseClient.rpc('register_user_company', {
    p_user_id: userId,
    p_company_schema: SHARED_SCHEMA,
    p_company_title: companyTitle || null,
  });
  if (error) throw error;
}

/** Gives a new company its outlet, its terminal and its ways to pay, and says whether that went through. */
export async function seedAppPublicDefaults(backend: Backend, userId: string, outletName: string): Promise<boolean> {
  const { error } = await backend.supabaseClient
    .schema(SHARED_SCHEMA)
    .rpc('seed_app_public_defaults', { p_user_id: userId, p_outlet_name: outletName || null });
  if (error) console.warn('[Signup] seedAppPublicDefaults failed:', error);
  return !error;
}

/** The new user's id, or null when the e-mail has an account already. */
async function createAccount(backend: Backend, { name, email, password }: Registration): Promise<string | null> {
  const options = { data: { name, full_name: name } };
  const { data, error } = await backend.supabaseClient.auth.signUp({ email, password, options });
  // A back end that hides who has an account answers with a made-up user without identities.
  if (ALREADY_REGISTERED.test(error?.message ?? '') || data.user?.identities?.length === 0) return null;
  if (error) throw await reasonFor(error, backend);
  if (!data.user?.id) throw new Error('Unable to resolve registered user id.');
  return data.user.id;
}

/** An earlier sign-up may have broken off before the company was made. Whoever knows its password goes on with it. */
async function resumeAccount(backend: Backend, { email, password }: Registration): Promise<string | null> {
  const { data, error } = await backend.supabaseClient.auth.signInWithPassword({ email, password });
  if (isAuthRetryableFetchError(error)) throw await reasonFor(error, backend);
  if (error) return null;
  return (await lookUpCompany(backend, data.user.id)) ? null : data.user.id;
}

/**
 * Makes an account with its company and gives its user id, or null when the e-mail belongs to a finished account. Only
 * a success leaves a session open, for the wizard. The store stays signed out.
 */
export async function signUp(
  { backend }: Pick<Terminal, 'backend'>,
  registration: Registration,
): Promise<string | null> {
  if (!backend.isAppOnline()) throw new OfflineGuardError();
  try {
    const userId = (await createAccount(backend, registration)) ?? (await resumeAccount(backend, registration));
    if (userId) {
      await registerUserCompany(backend, userId, registration.name);
      await seedAppPublicDefaults(backend, userId, registration.name);
    } else {
      await backend.signOut();
    }
    return userId;
  } catch (error) {
    await backend.signOut();
    throw error;
  }
}
