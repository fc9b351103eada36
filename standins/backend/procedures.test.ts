/*
 * Runs the server procedures and the payment notification through clients, and checks both the
 * replies and the rows left behind. The tests start their own standins and cover three areas:
 * setting up a new account, redeeming and reversing vouchers, and passing a gateway's result on to
 * a bill. The voucher tests share the checkout helper, whose seeded vouchers decide which refusal
 * a request meets.
 */
import { randomUUID } from 'node:crypto';
import { anonymousClient, outletListener, signedInClient } from '@tests/support/standinClients';
import { startTestStandins } from '@tests/support/terminal';
import { describe, expect, it } from 'vitest';
import { demoId, SHARED_SCHEMA } from '../index';

it('sets a new account up in the shared schema, once, and only for itself', async () => {
  const standins = await startTestStandins();
  const account = standins.addAccount();
  const client = await signedInClient(standins, account);
  const company = { p_user_id: account.userId, p_company_schema: SHARED_SCHEMA, p_company_title: 'Kopi Corner' };
  // Each round spoils one argument of an otherwise valid call: first the account, then the schema.
  // Both have to be refused before anything is registered, as the single company expected further
  // down confirms.
  for (const overreach of [{ p_user_id: standins.demo.userId }, { p_company_schema: standins.demo.schema }]) {
    expect((await client.rpc('register_user_company', { ...company, ...overreach })).status).toBe(403);
  }

  const shared = client.schema(SHARED_SCHEMA);
  // The second round has to find the company and the outlet of the first. The lists below are
  // compared with their length, so a duplicate would fail them.
  for (const _ of ['first', 'again']) {
    await client.rpc('register_user_company', company).throwOnError();
    await shared.rpc('seed_app_public_defaults', { p_user_id: account.userId, p_outlet_name: 'Corner' }).throwOnError();
  }
  expect((await client.from('companies').select()).data).toMatchObject([{ title: 'Kopi Corner' }]);
  expect((await shared.from('outlets').select()).data).toMatchObject([{ name: 'Corner' }]);

  const refer = (code: string) =>
    client.rpc('apply_onboarding_referral_code', { code, metadata: {}, p_company_id: null });
  // The lower-case code matches because the procedure turns it into capitals before the lookup.
  expect((await refer('welcome')).data).toEqual([{ code: 'WELCOME', applied: true }]);
  expect((await refer('nope')).error?.message).toBe('INVALID_REFERRAL_CODE');
});

describe('vouchers', () => {
  const memberId = demoId('member', 'Nurul Huda');
  // The demo's voucher together with the member's own copy of it. Sending the voucher without the
  // copy is refused as needs_member_voucher.
  const treat = {
    voucherId: demoId('voucher', 'Birthday Treat'),
    memberVoucherId: demoId('member voucher', 'Nurul Huda'),
  };

  async function checkout() {
    const standins = await startTestStandins();
    const db = (await signedInClient(standins)).schema(standins.demo.schema);
    // "once" is the voucher that can be redeemed: a single use, worth up to 500. The other three
    // carry one obstacle each, so that a refusal can be traced to a single rule.
    standins.seed(standins.demo, 'vouchers', [
      { id: 'once', discountAmount: 500, uses: 1 },
      { id: 'off', isActive: false },
      { id: 'over', isVoucherInDuration: false, voucherPeriodTo: '2020-01-01T00:00:00Z' },
      { id: 'far', outletId: ['another outlet'] },
    ]);
    // Redeems one row under a new id unless the values name one, so that repeated calls count as
    // separate redemptions. The flags sit beside the rows and apply to the whole request; the
    // reply is cut down to what the tests compare.
    const redeem = async (values: object, flags: object = {}) => {
      const row = {
        id: randomUUID(),
        voucherId: 'once',
        memberId,
        transactionId: 'bill',
        rewardStatus: 'success',
        ...values,
      };
      const p = { offline: false, check: false, ...flags, rows: [row] };
      const { ok, saved, results } = (await db.rpc('redeem_vouchers', { p }).throwOnError()).data;
      return { ok, saved, existing: results[0].existing, reason: results[0].reason };
    };
    // Leaves out the demo's own cashback redemption, so that an empty list means the test stored
    // nothing.
    const stored = () =>
      standins.rows(standins.demo, 'voucher_redemption').filter(({ id }) => id !== demoId('cashback', 'Nurul Huda'));
    return { standins, db, redeem, stored };
  }

  // The first case changes nothing and must pass; the others alter the good request until it meets
  // the named reason. 501, for instance, is one more than the 500 that "once" is worth.
  it.each([
    [null, {}],
    ['unknown_voucher', { voucherId: 'gone' }],
    ['inactive', { voucherId: 'off' }],
    ['expired', { voucherId: 'over' }],
    ['other_outlet', { voucherId: 'far' }],
    ['amount_too_high', { finalRewardAmount: 501 }],
    ['needs_member_voucher', { voucherId: treat.voucherId }],
    ['unknown_member_voucher', { ...treat, memberVoucherId: 'gone' }],
    ['not_their_voucher', { ...treat, memberId: 'somebody else' }],
  ])('a dry run answers %s and stores nothing', async (reason, values) => {
    const { redeem, stored } = await checkout();
    expect(await redeem(values, { check: true })).toMatchObject({ ok: reason === null, saved: false, reason });
    expect(stored()).toEqual([]);
  });

  it('counts uses, knows a repeated upload, and keeps what was redeemed offline', async () => {
    const { db, redeem, stored } = await checkout();
    // Takes the only use. The same id sent again is recognised as existing and still answers ok,
    // whereas a new id finds no use left.
    expect(await redeem({ id: 'first' })).toMatchObject({ ok: true, saved: true, existing: false });
    expect(await redeem({ id: 'first' })).toMatchObject({ ok: true, existing: true });
    expect(await redeem({})).toMatchObject({ saved: false, reason: 'no_uses_left' });
    // An offline redemption has already happened, so it is saved although the uses are gone, and
    // the reason is reported all the same.
    expect(await redeem({ memberId: null }, { offline: true })).toMatchObject({ saved: true, reason: 'no_uses_left' });
    expect(stored().map(({ isOffline }) => isOffline)).toEqual([false, true]);
    // Two rows are stored, but the offline one has no member, which makes two uses in total and
    // one by this member. The counts arrive as text.
    const usage = await db.rpc('voucher_usage', { p_voucher_ids: ['once'], p_member_id: memberId });
    expect(usage.data).toEqual([{ voucher_id: 'once', used_total: '2', used_by_member: '1' }]);
  });

  it("uses a member's copy up, gives it back with a reversal, and releases holds", async () => {
    const { standins, db, redeem, stored } = await checkout();
    await redeem(treat);
    expect((await redeem(treat)).reason).toBe('member_voucher_used');
    // Marks the redemption of this bill as reversed rather than deleting it, and makes the
    // member's copy usable again for the steps below.
    await db.rpc('reverse_voucher_redemptions', { p_transaction_id: 'bill', p_by: 'Aisha', p_reason: null });
    expect(stored()).toMatchObject([{ rewardStatus: 'reversed', reversedBy: 'Aisha' }]);

    // A hold keeps the copy for one bill: the default "bill" is refused, "next bill" is accepted.
    // Both are dry runs, so the copy still has its one use when the hold is released.
    standins.update(standins.demo, 'member_vouchers', {}, { held_by_transaction_id: 'next bill' });
    expect((await redeem(treat, { check: true })).reason).toBe('no_uses_left');
    expect((await redeem({ ...treat, transactionId: 'next bill' }, { check: true })).reason).toBeNull();
    await db.rpc('release_member_vouchers', { p_transaction_id: 'next bill' });
    expect(standins.rows(standins.demo, 'member_vouchers')).toMatchObject([
      { status: 'active', uses_left: 1, held_by_transaction_id: null },
    ]);
  });
});

it("passes a gateway's notification on to the bill and its outlet", async () => {
  const standins = await startTestStandins();
  const { demo } = standins;
  const { heard } = await outletListener(standins);
  standins.seed(demo, 'transactions', [
    { transaction_id: 'a', outlet_id: demo.outletId, paymentGateway_orderId: 'R1' },
  ]);
  const { functions } = anonymousClient(standins);
  const body = { data: { order: { id: 'R1' }, status: 'SUCCESS', transactionId: 'T9' } };
  // The bill exists, but payments_index has no entry for R1 yet, and the notification finds the
  // schema only through that index. Once the entry is inserted, the same body succeeds.
  expect((await functions.invoke('revenue-monster-notify', { body })).response?.status).toBe(404);

  await (await signedInClient(standins)).from('payments_index').insert({ order_id: 'R1', schema: demo.schema });
  expect((await functions.invoke('revenue-monster-notify', { body })).error).toBeNull();
  expect(standins.rows(demo, 'transactions')).toMatchObject([{ paymentGateway_transId: 'T9' }]);
  // The event arrives over a separate connection, hence the polling. Its orderId is the bill's
  // transaction_id "a", not the gateway's "R1", and the refused first attempt must not have
  // announced anything.
  await expect.poll(() => heard).toMatchObject([['payment_status_updated', { orderId: 'a', status: 'SUCCESS' }]]);
});
