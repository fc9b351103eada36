/*
 * Gives components the stored member data and the member operations. The reading hooks go through
 * useQuery and useRecord, while the operations are handed out together from one table. Only
 * useRefreshedMember starts work by itself: it sets off two reads and returns the stored record
 * without waiting for them.
 */
import { useEffect } from 'react';
import { companyOf, useQuery, useRecord } from '@/core/database';
import { CURRENCY_SYMBOLS } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { useOperations } from '@/core/useOperations';
import { readMemberAgain } from '@/sync/operations/members/memberPull';
import { pushMembershipSettings } from '@/sync/operations/members/settingsUpload';
import {
  giveMemberVoucher,
  revokeMemberVoucher,
  syncMemberVouchersForMember,
} from '@/sync/operations/vouchers/memberVouchers';
import { settleDoubt } from '../operations/doubts';
import { createMember } from '../operations/registration';
import { reverseMembershipTransaction } from '../operations/reversal';
import { depositItem, redeemItem } from '../operations/storedItems';
import { topUpMemberCredit } from '../operations/topUp';
import { refundableOf, refundTopUp } from '../operations/topUpRefund';

/**
 * Stands outside the hook so that it is the same object on each render; one made inside would look
 * new to whatever compares by identity.
 */
const OPERATIONS = {
  createMember,
  topUpMemberCredit,
  depositItem,
  redeemItem,
  reverseMembershipTransaction,
  readMemberAgain,
  refundableOf,
  refundTopUp,
  settleDoubt,
  giveMemberVoucher,
  revokeMemberVoucher,
  pushMembershipSettings,
};

export const useMemberOperations = () => useOperations(OPERATIONS);

export function useLoggedInMember() {
  const id = useAppSelector((state) => state.membership.loggedInMemberId);
  return useRecord('Membership', id);
}

/** The member as stored, while they and their vouchers are read again. */
export function useRefreshedMember(memberId: string) {
  const terminal = useTerminal();
  // Runs again for another member or terminal. There is no cleanup, so reads under way go on after
  // the component is gone.
  useEffect(() => {
    void readMemberAgain(terminal, memberId);
    void syncMemberVouchersForMember(terminal, memberId);
  }, [terminal, memberId]);
  return useRecord('Membership', memberId);
}

/**
 * Filters by member alone, so a caller that wants only some of the vouchers must sift them.
 */
export function useMemberVouchers(memberId: string) {
  return useQuery((db) => db.query('MemberVoucher').where('memberId == $0', memberId).sort('issuedAt', 'desc'));
}

/** For labels: the company's currency by its sign, else by its code. */
export function useCurrencySign(): string {
  // Until a company is stored the list is empty, and the code falls back to an empty text.
  const [company] = useQuery((db) => companyOf(db).select(['currency']));
  const currency = company?.currency ?? '';
  return CURRENCY_SYMBOLS[currency] ?? currency;
}
