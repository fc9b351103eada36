import type { Voucher } from '@/core/database';
import type { VoucherPriorityOrder } from '@/core/store';
import {
  checkVoucherEligibility,
  checkVoucherStacking,
  evaluateVouchers,
  type VoucherContext,
  type VoucherEvaluation,
  type VoucherRefusal,
  type VoucherRefusalReason,
} from './evaluation';
import type { VoucherFacts } from './facts';
import { isCopyUsable, remainingUses } from './uses';
import { normalizeVoucher, type VoucherRule } from './voucherRule';

/** What is applied at one checkout. */
export interface VoucherChoice {
  /** In the order in which they were applied. */
  readonly appliedVoucherIds: readonly string[];
  /** By voucher id, the member's copy through which it was applied. */
  readonly appliedCopies: Readonly<Record<string, string>>;
  /** Copies that were asked for and have had their turn: taken off again, they stay off. */
  readonly answeredRequests: readonly string[];
}

export const NO_CHOICE: VoucherChoice = { appliedVoucherIds: [], appliedCopies: {}, answeredRequests: [] };

export type ChoiceEvent =
  | { type: 'addVoucher'; voucherId: string }
  | { type: 'addCopy'; copyId: string }
  | { type: 'remove'; voucherIds: readonly string[] }
  | { type: 'clear' }
  | { type: 'factsChanged' };

interface ChoiceStep {
  choice: VoucherChoice;
  /** Each is to be announced, once. */
  refusals: VoucherRefusal[];
}

/** No minimum spend is held against a bill that has no figures yet. */
const UNKNOWN_BASES = { base: Infinity, baseBeforeTax: Infinity };

function contextOf(facts: VoucherFacts, copies: VoucherChoice['appliedCopies']): VoucherContext {
  const { bases, memberId, outletId, now, pointsRate } = facts;
  const usesOf = (rule: VoucherRule) => remainingUses(rule, facts, copies[rule.id]);
  return {
    ...(bases ?? UNKNOWN_BASES),
    hasMember: memberId !== null,
    outletId,
    now,
    pointsRate,
    remainingUses: usesOf,
  };
}

const voucherOf = ({ vouchers }: VoucherFacts, voucherId?: string) => vouchers.find(({ id }) => id === voucherId);

const appliedRules = ({ appliedVoucherIds }: VoucherChoice, facts: VoucherFacts) =>
  appliedVoucherIds.flatMap((id) => voucherOf(facts, id) ?? []).map(normalizeVoucher);

function priorityOf({ campaignType, calculationType }: VoucherRule, order: VoucherPriorityOrder): number {
  if (order === 'campaign-order') return 0;
  if (campaignType !== 'discount') return campaignType === 'cashback' ? 2 : 3;
  return Number((calculationType === 'percentage') === (order === 'fixed-then-percentage'));
}

/** Null while the bill has no figures to judge vouchers by. */
export function evaluateChoice(choice: VoucherChoice, facts: VoucherFacts): VoucherEvaluation | null {
  if (!facts.bases) return null;
  const order = facts.priorityOrder;
  const rules = appliedRules(choice, facts).sort((a, b) => priorityOf(a, order) - priorityOf(b, order));
  return evaluateVouchers(rules, contextOf(facts, choice.appliedCopies));
}

/** Why the voucher cannot be put on the bill now. */
export function refusalFor(
  choice: VoucherChoice,
  facts: VoucherFacts,
  voucher: Voucher,
  copyId = choice.appliedCopies[voucher.id],
): VoucherRefusalReason | null {
  if (voucher.audience === 'assigned' && !copyId) return 'member_required';
  const rule = normalizeVoucher(voucher);
  const reason = checkVoucherEligibility(rule, contextOf(facts, copyId ? { [voucher.id]: copyId } : {}));
  if (reason || choice.appliedVoucherIds.includes(voucher.id)) return reason;
  return checkVoucherStacking(appliedRules(choice, facts), rule);
}

const refuse = (choice: VoucherChoice, voucherId: string, reason: VoucherRefusalReason): ChoiceStep => ({
  choice,
  refusals: [{ voucherId, reason }],
});

function add(choice: VoucherChoice, facts: VoucherFacts, voucherId: string, copyId?: string): ChoiceStep {
  const voucher = voucherOf(facts, voucherId);
  const reason = voucher ? refusalFor(choice, facts, voucher, copyId) : 'unknown_type';
  if (reason) return refuse(choice, voucherId, reason);
  const appliedVoucherIds = [...new Set([...choice.appliedVoucherIds, voucherId])];
  const appliedCopies = copyId ? { ...choice.appliedCopies, [voucherId]: copyId } : choice.appliedCopies;
  return { choice: { ...choice, appliedVoucherIds, appliedCopies }, refusals: [] };
}

function addCopy(choice: VoucherChoice, facts: VoucherFacts, copyId: string): ChoiceStep {
  const copy = facts.copies.find(({ id }) => id === copyId);
  const voucher = voucherOf(facts, copy?.voucherId);
  if (!copy || !voucher) return refuse(choice, copy?.voucherId ?? '', 'unknown_type');
  if (!isCopyUsable(copy, facts)) return refuse(choice, voucher.id, 'no_uses_left');
  // Any guest at the table may bring a discount; a reward goes to the member on the bill.
  const isAnothersReward = copy.memberId !== facts.memberId && voucher.campaignType !== 'discount';
  return isAnothersReward ? refuse(choice, voucher.id, 'member_required') : add(choice, facts, voucher.id, copyId);
}

function remove(choice: VoucherChoice, voucherIds: readonly string[]): VoucherChoice {
  const stays = (id: string) => !voucherIds.includes(id);
  return {
    ...choice,
    appliedVoucherIds: choice.appliedVoucherIds.filter(stays),
    appliedCopies: Object.fromEntries(Object.entries(choice.appliedCopies).filter(([id]) => stays(id))),
  };
}

const followedBy = (before: ChoiceStep, after: ChoiceStep): ChoiceStep => ({
  choice: after.choice,
  refusals: [...before.refusals, ...after.refusals],
});

/** A request waits for the bill's figures, and for its copy and campaign to reach this terminal. */
function answerRequests(step: ChoiceStep, facts: VoucherFacts): ChoiceStep {
  const { choice } = step;
  const hasArrived = (copyId: string) => voucherOf(facts, facts.copies.find(({ id }) => id === copyId)?.voucherId);
  const copyId = facts.requestedCopyIds.find((id) => !choice.answeredRequests.includes(id) && hasArrived(id));
  if (!copyId || !facts.bases) return step;
  const answered = { ...choice, answeredRequests: [...choice.answeredRequests, copyId] };
  return answerRequests(followedBy(step, addCopy(answered, facts, copyId)), facts);
}

/** One at a time, since a voucher may be refused only for standing beside another that falls. */
function dropRefused(step: ChoiceStep, facts: VoucherFacts): ChoiceStep {
  const refused = evaluateChoice(step.choice, facts)?.refused;
  if (!refused) return step;
  return dropRefused(
    followedBy(step, { choice: remove(step.choice, [refused.voucherId]), refusals: [refused] }),
    facts,
  );
}

function apply(choice: VoucherChoice, event: ChoiceEvent, facts: VoucherFacts): ChoiceStep {
  switch (event.type) {
    case 'addVoucher':
      return add(choice, facts, event.voucherId);
    case 'addCopy':
      return addCopy(choice, facts, event.copyId);
    case 'remove':
      return { choice: remove(choice, event.voucherIds), refusals: [] };
    case 'clear':
      return { choice: remove(choice, choice.appliedVoucherIds), refusals: [] };
    case 'factsChanged':
      return { choice, refusals: [] };
  }
}

/** After every event, all that is applied holds for the bill as it is. */
export function reduceChoice(choice: VoucherChoice, event: ChoiceEvent, facts: VoucherFacts): ChoiceStep {
  return dropRefused(answerRequests(apply(choice, event, facts), facts), facts);
}
