/*
 * Plays through sign-ups that break off halfway, against a test back end that can be told to
 * refuse single calls. Such a sign-up leaves an account without a company or without an outlet,
 * which a second sign-up, a sign-in or the first pull must complete, while a finished account
 * stays untouched. The last two tests follow the onboarding answers and the referral code, which
 * are saved locally even when the back end does not take them. Each test gets a fresh back end and
 * terminal.
 */
import type { Standins } from '@standins/index';
import { createTestTerminal, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, describe, expect, test } from 'vitest';
import { OfflineGuardError } from '@/core/backend';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { startingAnswers } from '../rules/onboardingAnswers';
import { runBootstrapPull } from './bootstrapPull';
import { saveOnboardingInfo } from './onboarding';
import { loginOutlet } from './outletLogin';
import { logoutOutlet } from './outletLogout';
import { signUp } from './signUp';

const OWNER = { name: 'Kopi Corner', email: 'mei@kopi.example', password: 'two kaya toasts' };
const REFERRALS = '/rest/v1/rpc/apply_onboarding_referral_code';

let world: Standins;
let terminal: TestTerminal;

beforeEach(async () => {
  world = await startTestStandins();
  terminal = await createTestTerminal({ world });
});

/**
 * The number of refusals matters: once they are used up, the same call goes through.
 */
const refuse = (path: string, times = 1) =>
  world.addFault({ path: `/rest/v1/${path}`, kind: 'status', status: 400, times });
const tenant = (userId: string) => ({ schema: SHARED_SCHEMA, userId });
const register = async () => (await signUp(terminal, OWNER))!;
const logIn = ({ email, password }: { email: string; password: string }) =>
  loginOutlet(terminal, { username: email, password });
const save = (userId: string, referralCode = '') =>
  saveOnboardingInfo(
    terminal,
    { userId, storeName: OWNER.name },
    { ...startingAnswers(OWNER.name, 'MY'), referralCode },
  );

// One back end answers with an error, the other with a made-up user without identities. Both must
// lead signUp to the same result.
describe.each(['refuses', 'hides'])('with a back end that %s a known e-mail', (manner) => {
  beforeEach(() => {
    if (manner === 'hides') world.hideKnownEmails();
  });

  test('a sign-up that broke off goes on, for whoever knows its password', async () => {
    refuse('rpc/register_user_company');
    await expect(register()).rejects.toBeDefined();
    // The account exists by now, but the failed sign-up must not leave its session open.
    expect(await terminal.backend.accessToken()).toBeNull();
    // With the wrong password the account cannot be resumed, and the answer is the same null as
    // for a finished one.
    expect(await signUp(terminal, { ...OWNER, password: 'a wild guess' })).toBeNull();

    const userId = await register();
    expect(world.rows(tenant(userId), 'outlets')).toMatchObject([{ name: OWNER.name }]);
    expect(terminal.store.getState().outletAuth.outletToken).toBe('');
    await logIn(OWNER);
    expect(terminal.store.getState().outletAuth).toMatchObject({
      companySchema: SHARED_SCHEMA,
      companyName: OWNER.name,
    });
  });

  test('a finished account is left alone, also when its company cannot be looked up', async () => {
    // E-mail and password are right and only the name differs, so the sign-in works and it is the
    // company found there that stops the sign-up.
    const again = () => signUp(terminal, { ...world.demo, name: 'Another' });
    expect(await again()).toBeNull();
    // A failed look-up must not pass for "no company", or the finished account would be registered
    // once more.
    refuse('user_companies');
    await expect(again()).rejects.toBeDefined();
    expect([world.sessionCount(world.demo.userId), world.requests('/rest/v1/rpc/')]).toEqual([0, []]);
  });
});

test("a refusal comes in the back end's words, and a missing network as that", async () => {
  await expect(signUp(terminal, { ...OWNER, password: 'short' })).rejects.toThrow('at least 6 characters');
  world.setNetwork('down');
  await expect(register()).rejects.toBeInstanceOf(OfflineGuardError);
});

test('a sign-up that broke off before the company was made is finished by a sign-in', async () => {
  // One refusal is for the sign-up, the other for the first pull.
  refuse('rpc/register_user_company', 2);
  await expect(register()).rejects.toBeDefined();
  await logIn(OWNER);
  expect(terminal.store.getState().outletAuth.companySchema).toBe('');
  // The array evaluates its pulls one after the other: the first uses up the second refusal and
  // fails, the next makes the company.
  expect([await runBootstrapPull(terminal), await runBootstrapPull(terminal)]).toEqual([false, true]);
  expect(terminal.store.getState().outletAuth).toMatchObject({ companySchema: SHARED_SCHEMA, companyName: OWNER.name });
  expect(terminal.db.query('OutletV2').all()).toMatchObject([{ name: OWNER.name }]);
  expect(terminal.db.query('PosDetailsV2').count()).toBe(1);
});

test('an account that was left without an outlet gets it with the first pull', async () => {
  // Seeding only warns when it fails, so the sign-up succeeds without an outlet. The second
  // refusal meets the first pull.
  refuse('rpc/seed_app_public_defaults', 2);
  await register();
  await logIn(OWNER);
  expect([await runBootstrapPull(terminal), await runBootstrapPull(terminal)]).toEqual([false, true]);
  expect(terminal.db.query('OutletV2').all()).toMatchObject([{ name: OWNER.name }]);

  await logoutOutlet(terminal);
  await logIn(OWNER);
  // Clears the seeding calls made so far, so that the check below sees only those of the next
  // pull.
  world.forgetTraffic();
  // Outlets that could not be read are not the same as none: seeding must not run on a mere
  // failure.
  refuse('outlets');
  expect(await runBootstrapPull(terminal)).toBe(false);
  expect(world.requests('/rest/v1/rpc/seed_app_public_defaults')).toEqual([]);
});

test('answers that the back end did not take wait out another account, and go up with their own', async () => {
  const userId = await register();
  refuse('onboarding_info');
  // A code of blanks counts as none, so no referral call is made.
  await save(userId, ' ');
  expect(world.requests(REFERRALS)).toEqual([]);

  // The other account shares the schema, so only the user id can keep the owner's answers from
  // going up under it.
  await logIn(world.addCompany({ schema: SHARED_SCHEMA }));
  await pushUnsyncedDataSupabase(terminal);
  await logoutOutlet(terminal);
  // The one request is the refused one from the save above.
  expect(world.requests('/rest/v1/onboarding_info')).toHaveLength(1);

  await logIn(OWNER);
  await pushUnsyncedDataSupabase(terminal);
  expect(world.rows(tenant(userId), 'onboarding_info')).toMatchObject([{ id: userId, needs: ['payments'] }]);
  expect(terminal.db.get('OnboardingInfo', userId)?.synced).toBe(true);
});

test('a wrong referral code is left in the activity log, and none is tried offline', async () => {
  const userId = await register();
  await save(userId, ' NOPE ');
  // The code arrives without the blanks around it.
  expect(world.rows(tenant(userId), 'activity_logs')).toMatchObject([
    { severity: 'warning', error_code: 'INVALID_REFERRAL_CODE', metadata: { referralCode: 'NOPE' } },
  ]);

  world.setNetwork('down');
  // Makes the terminal notice that the network is gone before it saves.
  await terminal.backend.checkNetwork();
  await save(userId, 'WELCOME');
  // The single referral call is the one with the wrong code, made online. The answers stay
  // unsynced.
  expect([terminal.db.get('OnboardingInfo', userId)?.synced, world.requests(REFERRALS).length]).toEqual([false, 1]);
});
