import type { MembershipTransaction } from '@/core/database';

export const JOURNAL_COLUMNS = [
  'memberId',
  'transactionId',
  'receiptNo',
  'startDatetime',
  'grandTotal',
  'status',
  'payments',
  'creditEarned',
  'pointsEarned',
  'pointsSpent',
] as const;

export type JournalRecord = Pick<MembershipTransaction, (typeof JOURNAL_COLUMNS)[number]>;

export const NONE = '—';

/** A top-up has such a number, and so has credit spent without a bill. */
export const hasCreditReceipt = ({ receiptNo }: JournalRecord) => receiptNo.startsWith('CR-');

/** The refund of a part of a top-up bears the top-up's number, and is no business of its own. */
export const countOf = ({ grandTotal }: JournalRecord) => (grandTotal < 0 ? 0 : 1);
