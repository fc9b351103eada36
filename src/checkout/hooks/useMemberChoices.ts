/*
 * Offers components the operations on a bill's member and the figures behind them: what the
 * member's choices come to against the current grand total.
 */
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { useOperations } from '@/core/useOperations';
import {
  applyPointsRedemption,
  loginMember,
  loginMemberByPhone,
  logoutMember,
  resetPointsRedemption,
  selectCashback,
  selectCredit,
} from '../operations/memberChoices';
import { readMemberMeans } from '../operations/memberShares';
import { memberShares } from '../rules/memberChoices';

/**
 * Built once, so that useOperations is given the same object at each render.
 */
const OPERATIONS = {
  loginMember,
  loginMemberByPhone,
  logoutMember,
  selectCredit,
  selectCashback,
  applyPointsRedemption,
  resetPointsRedemption,
};

export const useMemberChoices = () => useOperations(OPERATIONS);

/** For a component that also watches the member and their cashback. */
export function useMemberShares() {
  const terminal = useTerminal();
  const membership = useAppSelector((state) => state.membership);
  const grandTotal = useAppSelector((state) => state.priceSummary.grandTotal);
  // A plain read at render time. Only the membership and the grand total are followed here.
  const means = readMemberMeans(terminal);
  return { membership, terms: { ...means, grandTotal }, shares: memberShares(grandTotal, membership, means) };
}
