import { createClient } from '@supabase/supabase-js';
import { anonymousClient, signedInClient } from '@tests/support/standinClients';
import { startTestStandins } from '@tests/support/terminal';
import { expect, it } from 'vitest';

it('signs in with the right password and key only', async () => {
  const standins = await startTestStandins();
  const { email, password, userId } = standins.demo;
  const { auth } = anonymousClient(standins);
  const refused = await auth.signInWithPassword({ email, password: 'guess' });
  expect(refused.error).toMatchObject({ status: 400, code: 'invalid_credentials' });
  // The password is right here, but the key belongs to another back end, so the request is refused
  // for its key.
  const otherKey = anonymousClient({ ...standins, anonKey: (await startTestStandins()).anonKey });
  expect((await otherKey.auth.signInWithPassword({ email, password })).error?.status).toBe(401);

  // Capitals in the address must not matter, and the user comes back with the address as stored.
  await auth.signInWithPassword({ email: email.toUpperCase(), password });
  expect((await auth.getUser()).data.user).toMatchObject({ id: userId, email });
  // The log of requests must not give the password away.
  expect(JSON.stringify(standins.requests())).not.toContain(password);
});

it('refuses a token whose claims were changed', async () => {
  const standins = await startTestStandins();
  const [header, , signature] = standins.anonKey.split('.');
  // The expiry lies far ahead, so the refusal can only come from the signature, which was made for
  // other claims.
  const claims = Buffer.from(JSON.stringify({ sub: standins.demo.userId, exp: 2e10 })).toString('base64url');
  const accessToken = async () => `${header}.${claims}.${signature}`;
  const forger = createClient(standins.backend, standins.anonKey, { accessToken });
  expect(await forger.from('companies').select()).toMatchObject({ status: 401, error: { code: 'PGRST301' } });
});

it('expires tokens on the server alone, and renews them while the session lasts', async () => {
  const standins = await startTestStandins();
  const client = await signedInClient(standins);
  standins.expireTokens();
  // The client knows nothing of the expiry and still sends its token, so the refusal comes from
  // the server. Functions must refuse it as well as tables.
  expect(await client.from('companies').select()).toMatchObject({ status: 401, error: { code: 'PGRST303' } });
  expect((await client.functions.invoke('revenue-monster-notify')).response?.status).toBe(401);

  // The session itself was left alone, so its refresh token still buys a new access token. Once
  // the sessions are ended, there is nothing left to renew.
  await client.auth.refreshSession();
  expect((await client.from('companies').select()).data).toHaveLength(1);
  standins.endSessions(standins.demo.userId);
  expect((await client.auth.refreshSession()).error?.code).toBe('refresh_token_not_found');
});

it('lets a token run out by the clock', async () => {
  const standins = await startTestStandins();
  // Has to be set before signing in, since the lifetime is fixed when the token is signed. The
  // issue time is rounded down, so the token lasts one second at most.
  standins.setTokenSeconds(1);
  const { data } = await anonymousClient(standins).auth.signInWithPassword(standins.demo);
  // A client with a fixed token does not renew it, so the expiry comes to light.
  const holder = createClient(standins.backend, standins.anonKey, {
    accessToken: async () => data.session!.access_token,
  });
  await expect.poll(async () => (await holder.from('companies').select()).error?.code).toBe('PGRST303');
});

it('takes a refresh token again after a lost answer, but no older one', async () => {
  const standins = await startTestStandins();
  const { auth } = await signedInClient(standins);
  const renew = async (refresh_token = '') =>
    (await auth.refreshSession({ refresh_token })).data.session?.refresh_token;
  const first = (await auth.getSession()).data.session?.refresh_token;
  const second = await renew(first);
  // The first token is the direct predecessor here, so it leads to the same successor instead of a
  // new one.
  expect(await renew(first)).toBe(second);
  // The list includes `undefined` so that a failed renewal does not pass for a new token.
  expect([first, second, undefined]).not.toContain(await renew(second));
  // Now the first token is two renewals old and no longer accepted.
  expect(await renew(first)).toBeUndefined();
});

it.each([
  ['local', 2, true],
  ['others', 1, false],
  ['global', 0, false],
] as const)('signs out with the scope %s', async (scope, sessionsLeft, otherStays) => {
  const standins = await startTestStandins();
  // Three sessions of one user: the one that leaves, one that is watched, and a third that only
  // counts. Hence 2 are left for 'local', 1 for 'others' and 0 for 'global'.
  const [leaving, other] = await Promise.all([1, 2, 3].map(() => signedInClient(standins)));
  // Another user's session has to outlast every scope, even 'global'.
  const bystander = standins.addAccount();
  await signedInClient(standins, bystander);

  await leaving!.auth.signOut({ scope });
  expect(standins.sessionCount(standins.demo.userId)).toBe(sessionsLeft);
  expect(standins.sessionCount(bystander.userId)).toBe(1);
  expect((await other!.auth.refreshSession()).error === null).toBe(otherStays);
});

it('signs up once an address, and takes requests for a new password', async () => {
  const standins = await startTestStandins();
  const { auth } = anonymousClient(standins);
  const account = { email: 'new@example.com', password: 'long enough', options: { data: { name: 'Kopi Corner' } } };
  // 'short' has five characters, one fewer than the minimum.
  expect((await auth.signUp({ ...account, password: 'short' })).error?.code).toBe('weak_password');
  // One identity marks a real sign-up; the made-up user for a known address would have none.
  expect((await auth.signUp(account)).data.user).toMatchObject({
    user_metadata: account.options.data,
    identities: [{}],
  });
  expect((await auth.signUp(account)).error?.message).toBe('User already registered');
  expect((await auth.signInWithPassword({ ...account, options: {} })).error).toBeNull();
  expect((await auth.resetPasswordForEmail(account.email)).error).toBeNull();
  expect((await auth.resetPasswordForEmail('nonsense')).error?.code).toBe('validation_failed');
});
