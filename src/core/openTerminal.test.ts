import { createTestTerminal, signIn, startTestStandins } from '@tests/support/terminal';
import { expect, test } from 'vitest';

test('a terminal comes back signed in after a restart, and its neighbour knows nothing of it', async () => {
  const world = await startTestStandins();
  const first = await createTestTerminal({ world });
  const neighbour = await createTestTerminal({ world });
  await signIn(first, world.demo);
  await first.close();

  // The folder is all that the closed terminal hands on, so the sign-in must have been saved
  // there.
  const restarted = await createTestTerminal({ world, folder: first.shell.folder });
  const outletsSeenBy = async ({ backend }: typeof first) =>
    (await backend.supabaseClient.schema(world.demo.schema).from('outlets').select('id')).data;

  expect(restarted.store.getState().outletAuth.outletToken).toBe(world.demo.userId);
  expect(await outletsSeenBy(restarted)).toContainEqual({ id: world.demo.outletId });
  // An empty list, not null: the neighbour's query succeeds and matches no rows.
  expect(await outletsSeenBy(neighbour)).toEqual([]);
});
