import type { MembershipTransaction } from '@/core/database';

type Entry = Pick<MembershipTransaction, 'receiptNo' | 'payments'>;

/** Credit that was sold. Credit spent without a bill has such a number too. */
export const isTopUp = ({ receiptNo, payments }: Entry) =>
  receiptNo.startsWith('CR-') && !payments.some(({ payMethodName }) => payMethodName === 'Credit');

/** Credit given at registration, for which nobody has paid. */
export const isOpeningCredit = ({ receiptNo }: Pick<Entry, 'receiptNo'>) => receiptNo.startsWith('INIT-');
