import { dataOrThrow } from '@/core/backend';
import { type OnboardingInfo, unsentOf } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import { toOnboardingRow } from '../../rules/onboardingRows';
import { currentOwnerId } from '../foundations/companyScope';
import { currentGeneration } from '../foundations/generation';

const TABLE = 'onboarding_info';

/** The answers stay in the shared schema, wherever the company moves later. A failure comes back as `error`. */
export async function upsertOnboardingInfo({ backend }: Pick<Terminal, 'backend'>, records: OnboardingInfo[]) {
  return await backend.supabaseClient
    .schema(SHARED_SCHEMA)
    .from(TABLE)
    .upsert(records.map(toOnboardingRow), { onConflict: 'id' })
    .select('id');
}

/** Another account's answers wait until it signs in here again. */
const unsentAnswers = ({ db, store }: Terminal) =>
  unsentOf(db, 'OnboardingInfo').where('userId == $0', currentOwnerId(store.getState()));

/** Sends the answers that the back end did not take during the wizard. */
export async function pushOnboardingInfo(terminal: Terminal): Promise<void> {
  const generation = currentGeneration(terminal);
  const records = unsentAnswers(terminal).all();
  if (records.length === 0) return;
  dataOrThrow(TABLE, await upsertOnboardingInfo(terminal, records));
  // They change only in the wizard, and the way there ends the generation.
  generation.assertCurrent();
  terminal.db.write((tx) => records.map(({ id }) => tx.update('OnboardingInfo', id, { synced: true })));
}
