import { resolveCompanySchema } from '@/core/backend';
import { dataOwnerOf } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { currentGeneration, StaleRunError } from './generation';

/** The signed-in account's user id, which marks its rows in the shared schema; "" when nobody is signed in. */
export function currentOwnerId({ outletAuth }: RootState): string {
  return outletAuth.userId.trim() || outletAuth.outletToken.trim();
}

/** Whose session the back-end client holds, for records that name their owner. */
export async function sessionUserId({ backend }: Pick<Terminal, 'backend'>): Promise<string | undefined> {
  return (await backend.supabaseClient.auth.getSession()).data.session?.user.id;
}

/** For a read of a small table: one that is counted ends with its last row, not with one more request for none. */
export const COUNTED = { count: 'exact' } as const;

/** The company's tables for one run. Once its generation has ended, no further request is made. */
export async function openCompanyScope(terminal: Pick<Terminal, 'db' | 'store' | 'backend'>) {
  const generation = currentGeneration(terminal);
  const state = terminal.store.getState();
  const ownerId = currentOwnerId(state);
  // The stored sign-in was lost, and another account may be signing in just now.
  if ((dataOwnerOf(terminal.db) ?? ownerId) !== ownerId) throw new StaleRunError();
  const schema = await resolveCompanySchema(terminal);

  function from(table: string) {
    generation.assertCurrent();
    return terminal.backend.supabaseClient.schema(schema).from(table);
  }

  function rpc(procedure: string, args: Record<string, unknown>) {
    generation.assertCurrent();
    return terminal.backend.supabaseClient.schema(schema).rpc(procedure, args);
  }

  /** In the shared schema, only the account's own rows. */
  function selectOwned(table: string, columns: string, options?: typeof COUNTED) {
    const query = from(table).select(columns, options);
    if (schema !== SHARED_SCHEMA) return query;
    if (!ownerId) throw new Error(`${table}: the shared schema is not read without an owner`);
    return query.eq('owned_user_id', ownerId);
  }

  return { generation, schema, ownerId, outletId: state.generalSetting.selectedOutlet_id, from, rpc, selectOwned };
}

export type CompanyScope = Awaited<ReturnType<typeof openCompanyScope>>;
