import type { Membership } from '@/core/database';
import {
  CLEAR_LOGGED_IN_MEMBER,
  CLEAR_VOUCHER_SUMMARY,
  RESET_MEMBERSHIP_SESSION,
  SET_CASHBACK_SELECTED,
  SET_CREDIT_SELECTED,
  SET_LOGGED_IN_MEMBER,
  SET_MEMBERSHIP_POINTS_USED,
} from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import { findMembersByPhone } from '@/members/operations/memberRecords';
import { redeemPoints } from '@/members/rules/points';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { readMemberAgain } from '@/sync/operations/members/memberPull';
import { readMemberMeans } from './memberShares';
import { clearPayments, withPaymentsFollowing } from './payments';

// These change only what is wished. What that comes to follows in `withPaymentsFollowing`.

export function loginMember(terminal: Terminal, memberId: string): void {
  terminal.store.dispatch(CLEAR_LOGGED_IN_MEMBER());
  terminal.store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
  void readMemberAgain(terminal, memberId);
}

/** Gives all who bear the number. One alone is logged in. */
export function loginMemberByPhone(terminal: Terminal, phone: string): Membership[] {
  const members = findMembersByPhone(terminal.db, phone);
  const [first, ...others] = members;
  if (first && others.length === 0) loginMember(terminal, first.id);
  return members;
}

const lastLogout = perTerminal(() => ({ billId: '' }));

/** A guest who ordered as a member is logged in, unless staff have just logged them out of this bill. */
export function loginMemberOfBill(terminal: Terminal): void {
  const { openTrans, membership } = terminal.store.getState();
  const bill = terminal.db.get('TransactionV2', openTrans.transactionId);
  const member = terminal.db.get('Membership', bill?.memberId);
  if (!bill || !member || bill.isTest || !membership.isMembershipEnabled) return;
  if (!membership.loggedInMemberId && lastLogout(terminal).billId !== bill.id) loginMember(terminal, member.id);
}

/** The bill's vouchers go with the member. */
export function logoutMember(terminal: Terminal): void {
  lastLogout(terminal).billId = terminal.store.getState().openTrans.transactionId;
  withPaymentsFollowing(terminal, () => {
    for (const action of [CLEAR_LOGGED_IN_MEMBER(), CLEAR_VOUCHER_SUMMARY(), RESET_MEMBERSHIP_SESSION()])
      terminal.store.dispatch(action);
  });
}

/** Credit takes the place of all entered payments. False where a gateway has charged one of them. */
export function selectCredit(terminal: Terminal, isSelected: boolean): boolean {
  if (isSelected && !clearPayments(terminal)) return false;
  withPaymentsFollowing(terminal, () => terminal.store.dispatch(SET_CREDIT_SELECTED(isSelected)));
  return true;
}

export function selectCashback(terminal: Terminal, isSelected: boolean): void {
  withPaymentsFollowing(terminal, () => terminal.store.dispatch(SET_CASHBACK_SELECTED(isSelected)));
}

export function resetPointsRedemption(terminal: Terminal): void {
  withPaymentsFollowing(terminal, () => terminal.store.dispatch(SET_MEMBERSHIP_POINTS_USED(0)));
}

/** Gives the reason when it is refused. */
export function applyPointsRedemption(terminal: Terminal, entered: number) {
  if (!(entered > 0)) return 'invalidPointsError';
  const grandTotal = currentPriceSummary(terminal).grandTotal;
  const { used, discount } = redeemPoints(entered, { ...readMemberMeans(terminal), grandTotal });
  if (discount <= 0) return 'insufficientPointsForDiscount';
  withPaymentsFollowing(terminal, () => terminal.store.dispatch(SET_MEMBERSHIP_POINTS_USED(used)));
  return undefined;
}
