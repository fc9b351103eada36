/*
 * Checks how vouchers are accepted, refused, valued and dropped, by running events through the
 * real reducer over records created in a test database. Campaigns and copies become facts through
 * `factsOf`, and `play` feeds pairs of event and facts to `reduceChoice`, starting from
 * `NO_CHOICE`, while it gathers the reasons for refusal. The tables state what differs from a
 * permissive default, so a row fails for the property it names. A database is opened before each
 * test, which lets the ids start from "0" again.
 */
import { openTestDatabase } from '@tests/support/database';
import { beforeEach, describe, expect, it } from 'vitest';
import type { Database, NewRecord } from '@/core/database';
import { type ChoiceEvent, evaluateChoice, NO_CHOICE, reduceChoice } from './choice';
import { parseRequestedVouchers, type VoucherFacts } from './facts';
import { remainingUses } from './uses';
import { UNLIMITED_USES } from './voucherRule';

type Campaign = Partial<NewRecord<'Voucher'>>;
type Copy = Partial<NewRecord<'MemberVoucher'>>;

const NOW = new Date('2026-03-01T12:00:00Z');
/**
 * Negative counts lie before `NOW`, so `hours(-24.01)` is just over a day ago.
 */
const hours = (count: number) => new Date(NOW.getTime() + count * 3_600_000);
/**
 * With one argument both bases are equal, as on a bill without exclusive tax. The result is
 * wrapped in `bases` so that it can be spread into the facts.
 */
const bases = (base: number, baseBeforeTax = base) => ({ bases: { base, baseBeforeTax } });

const off = (discountAmount: number, more?: Campaign): Campaign => ({ discountAmount, ...more });
const percent = (percentageDiscount: number, more?: Campaign): Campaign => ({
  calculationType: 'percentage',
  percentageDiscount,
  ...more,
});
const BEFORE_TAX = { taxOrder: 'before_tax' };
const CASHBACK = percent(5, { campaignType: 'cashback' });
const POINTS = { campaignType: 'points', calculationType: 'multiplier', pointsMultiplier: 2 };
/**
 * The flag has to be false for the dates to count: a row further down sets it to true and expects
 * a period that has passed to be accepted.
 */
const period = (from: Date | null, to: Date | null) => ({
  isVoucherInDuration: false,
  voucherPeriodFrom: from,
  voucherPeriodTo: to,
});
const minSpend = (minSpendAmount: number) => ({ isMinSpend: true, minSpendAmount });

let db: Database;
beforeEach(async () => {
  db = await openTestDatabase();
});

/** Campaigns get the ids "0", "1", …, and copies "copy0", "copy1", … */
function factsOf(campaigns: Campaign[], more: Partial<VoucherFacts> = {}, copies: Copy[] = []): VoucherFacts {
  // Stacking and unlimited uses are on by default, so two plain campaigns go together and no use
  // is counted unless a row says otherwise. A campaign's own properties are spread later and win,
  // but its id is set last and cannot be overridden.
  const usual = { title: '', createdAt: NOW, isAllowStacking: true, isUnlimited: true };
  const given = { voucherId: '0', memberId: 'ann', issuedAt: NOW, validFrom: NOW, updatedAt: NOW };
  return db.write((tx) => ({
    vouchers: campaigns.map((campaign, index) => tx.create('Voucher', { ...usual, ...campaign, id: String(index) })),
    copies: copies.map((copy, index) => tx.create('MemberVoucher', { ...given, ...copy, id: `copy${index}` })),
    requestedCopyIds: [],
    billId: 'bill',
    ...bases(10_000),
    memberId: 'ann',
    outletId: 'here',
    now: NOW,
    pointsRate: 1,
    priorityOrder: 'fixed-then-percentage',
    usage: null,
    countUses: () => 0,
    ...more,
  }));
}

/**
 * Every event brings its own facts, so a test can change the bill, the clock or the copies between
 * two steps. Reasons pile up over all steps, which shows whether a refusal is announced twice.
 */
function play(steps: [ChoiceEvent, VoucherFacts][]) {
  let choice = NO_CHOICE;
  const reasons: string[] = [];
  for (const [event, facts] of steps) {
    const step = reduceChoice(choice, event, facts);
    choice = step.choice;
    reasons.push(...step.refusals.map(({ reason }) => reason));
  }
  return { choice, reasons, applied: choice.appliedVoucherIds };
}

/**
 * Adds the campaigns one by one in array order, all against the same facts. The last one is
 * therefore judged beside those before it.
 */
const tapAll = (facts: VoucherFacts) =>
  facts.vouchers.map(({ id }): [ChoiceEvent, VoucherFacts] => [{ type: 'addVoucher', voucherId: id }, facts]);
/**
 * Adds and removes nothing by itself, but still makes the reducer answer waiting requests and drop
 * what no longer holds.
 */
const CHANGED: ChoiceEvent = { type: 'factsChanged' };

// biome-ignore format: a table
it.each<[string, Campaign[], Partial<VoucherFacts>, number[]]>([
  ['before tax, after tax, then cashback', [off(300, BEFORE_TAX), percent(10), CASHBACK], bases(2200, 2000), [300, 187, 84]],
  ['a cap, whatever the order of the taps', [percent(10, { isDiscountCapped: true, discountCapAmount: 150 }), off(300, BEFORE_TAX), CASHBACK], bases(2320, 2000), [150, 300, 91]],
  ['points on what is left', [off(498), POINTS], bases(2320), [498, 36]],
  ['capped points, and a multiplier of 0', [{ ...POINTS, pointsMultiplier: 0, isPointsCapped: true, pointsCapAmount: 70 }], {}, [70]],
  ['the exact percentage', [percent(13, { percentageExact: 12.5 })], bases(1000), [125]],
  ['no more than the bill', [off(5000), percent(150), off(200, { campaignType: 'cashback' })], bases(1200), [1200, 0, 200]],
  ['nothing before tax without a base', [off(300, BEFORE_TAX), off(50)], bases(100, 0), [0, 50]],
  ['fixed first', [percent(10), off(500)], {}, [950, 500]],
  ['percentage first', [off(500), percent(10)], { priorityOrder: 'percentage-then-fixed' }, [500, 1000]],
  ['as tapped', [percent(10), off(500), percent(10)], { priorityOrder: 'campaign-order' }, [1000, 500, 850]],
])('works out %s', (_name, campaigns, more, worth) => {
  const facts = factsOf(campaigns, more);
  // The lines come in order of priority, so they are sorted back by id to match the campaigns of
  // the row. In the row with the cap, 300 off 2000 before tax turns 2320 into 1972; 10% would be
  // 197 but is capped at 150, and 5% of the remaining 1822 gives 91.
  const lines = evaluateChoice(play(tapAll(facts)).choice, facts)?.lines.toSorted((a, b) => a.voucherId.localeCompare(b.voucherId));
  // Just one of the three figures can be above 0 on a line, so their sum is the worth of that
  // voucher, whatever its type.
  expect(lines?.map(({ discount, cashback, points }) => discount + cashback + points)).toEqual(worth);
});

// biome-ignore format: a table
it.each<[string | undefined, Campaign[], Partial<VoucherFacts>?]>([
  ['inactive', [{ isActive: false }]],
  ['member_required', [CASHBACK], { memberId: null }],
  ['member_required', [{ usesType: 'per-customer' }], { memberId: null }],
  ['member_required', [{ audience: 'assigned' }]],
  ['not_started', [period(hours(1), hours(2))]],
  ['expired', [period(hours(-2), hours(-1))]],
  ['expired', [period(hours(-2), null)]],
  [undefined, [period(NOW, NOW)]],
  [undefined, [{ ...period(hours(-2), hours(-1)), isVoucherInDuration: true }]],
  ['other_outlet', [{ outletId: ['there'] }]],
  ['no_uses_left', [{ isUnlimited: false }], { countUses: () => 1 }],
  [undefined, [minSpend(10_000)]],
  ['min_spend', [minSpend(10_001)]],
  ['min_spend', [{ ...minSpend(2100), ...BEFORE_TAX }], bases(2200, 2000)],
  ['unknown_type', [{ campaignType: 'lottery' }]],
  ['not_stackable', [{ isAllowStacking: false }, {}]],
  ['not_stackable', [{}, { isAllowStacking: false }]],
  ['one_points_voucher', [POINTS, POINTS]],
  ['one_cashback_voucher', [CASHBACK, CASHBACK]],
  ['cashback_with_points', [POINTS, CASHBACK]],
])('answers %s to the last of %j', (reason, campaigns, more) => {
  // Minimum spend is measured on the voucher's own base: 2100 is refused for a discount before tax
  // when the bases are 2200 and 2000, though the bill with tax would reach it.
  const { reasons, applied } = play(tapAll(factsOf(campaigns, more)));
  expect(reasons).toEqual(reason ? [reason] : []);
  expect(applied).toHaveLength(campaigns.length - reasons.length);
});

it('drops what stops qualifying, each once, and judges nothing while the bill has no figures', () => {
  const facts = factsOf([minSpend(5000), {}, period(null, hours(1))]);
  // The closing step has no bases, so `evaluateChoice` gives null and nothing can be dropped.
  const unselected: [ChoiceEvent, VoucherFacts][] = [...tapAll(facts), [CHANGED, { ...facts, bases: null }]];
  expect(play(unselected)).toMatchObject({ applied: ['0', '1', '2'], reasons: [] });
  // One below the minimum of 5000, and an hour past the end of the third campaign: two vouchers
  // fall in a single step.
  const later = { ...facts, ...bases(4999), now: hours(2) };
  // The second identical event must add no reasons, because the dropped ids have already left the
  // choice.
  expect(play([...unselected, [CHANGED, later], [CHANGED, later]])).toMatchObject({
    applied: ['1'],
    reasons: ['min_spend', 'expired'],
  });
});

describe("a member's copy", () => {
  // biome-ignore format: a table
  it.each<[string | undefined, Copy, Campaign?]>([
    [undefined, {}],
    [undefined, { heldByTransactionId: 'bill', heldAt: NOW }],
    [undefined, { heldByTransactionId: 'other', heldAt: hours(-24.01) }],
    ['no_uses_left', { heldByTransactionId: 'other', heldAt: hours(-24) }],
    ['no_uses_left', { heldByTransactionId: 'other' }],
    ['no_uses_left', { status: 'revoked' }],
    ['no_uses_left', { usesLeft: 0 }],
    ['no_uses_left', { expiresAt: NOW }],
    ['no_uses_left', { validFrom: hours(1) }],
    [undefined, { memberId: 'bob' }],
    ['member_required', { memberId: 'bob' }, CASHBACK],
  ])('gets %s as %j', (reason, copy, campaign) => {
    // The bill is 'bob', not the copy's owner, in no row: the member on it stays 'ann'. Bob's copy
    // of a discount is accepted there, but his cashback is not. A hold by another bill still
    // blocks at exactly 24 hours, or when it has no time, and lapses at 24.01.
    const facts = factsOf([{ audience: 'assigned', ...campaign }], {}, [copy]);
    const { choice, reasons } = play([[{ type: 'addCopy', copyId: 'copy0' }, facts]]);
    // An accepted copy gives no reason and is kept under its voucher's id; a refused one leaves
    // `appliedCopies` empty.
    expect([reasons[0], choice.appliedCopies]).toEqual([reason, reason ? {} : { 0: 'copy0' }]);
  });

  it('that a guest asked for is applied when it has arrived, and stays off once taken off', () => {
    const facts = factsOf([{ audience: 'assigned' }], { requestedCopyIds: ['copy0'] }, [{}]);
    // First the copy is missing, then the bill's figures. Neither step may mark the request as
    // answered, or it could not be applied later.
    const early: [ChoiceEvent, VoucherFacts][] = [
      [CHANGED, { ...facts, copies: [] }],
      [CHANGED, { ...facts, bases: null }],
    ];
    expect(play(early)).toMatchObject({ applied: [], reasons: [] });
    expect(play([...early, [CHANGED, facts]]).applied).toEqual(['0']);
    // Removing a voucher leaves its copy in `answeredRequests`, so the next event does not apply
    // it again.
    expect(
      play([
        [CHANGED, facts],
        [{ type: 'remove', voucherIds: ['0'] }, facts],
        [CHANGED, facts],
      ]).applied,
    ).toEqual([]);
  });

  it('is asked for only by entries that name it', () => {
    const whole = { memberVoucherId: 'c', voucherId: 'v', memberId: 'm' };
    // Entries that are null or lack the copy's id are skipped without losing the complete one
    // beside them.
    expect(parseRequestedVouchers(JSON.stringify([null, { voucherId: 'v' }, whole]))).toEqual([whole]);
    // Broken JSON, an object in place of a list, and null each give an empty list instead of
    // throwing.
    expect(['{', '{}', null].map(parseRequestedVouchers)).toEqual([[], [], []]);
  });
});

it("counts uses by the back end's figures and what it still lacks, else by those stored here", () => {
  // Stands for 1 use not yet synced and 2 uses in all, so the results tell which of the two was
  // asked for.
  const countUses: VoucherFacts['countUses'] = ({ isSynced }) => (isSynced === false ? 1 : 2);
  const limited = { isUnlimited: false, uses: 9 };
  const facts = factsOf([limited, { ...limited, usesType: 'per-customer' }, {}], { countUses });
  const left = (more: Partial<VoucherFacts>) =>
    facts.vouchers.map((each) => remainingUses(each, { ...facts, ...more }));
  const usage = new Map(['0', '1'].map((id) => [id, { total: 8, member: 3 }]));
  // Without figures from the back end, the stored uses count: 9 - 2 = 7.
  expect(left({})).toEqual([7, 7, UNLIMITED_USES]);
  // With them, the unsynced use is added on top: 9 - (8 + 1) = 0 for the shared limit, and 9 - (3
  // + 1) = 5 for the member's own.
  expect(left({ usage })).toEqual([0, 5, UNLIMITED_USES]);
  // A limit per customer leaves nothing when there is no member, while the shared limit is
  // unaffected.
  expect(left({ memberId: null })).toEqual([7, 0, UNLIMITED_USES]);
});
