/*
 * Registers a member with an optional opening credit. The phone number is cleaned and checked for
 * duplicates first, then the member and, at the checkout, the journal entry for the credit are
 * written together. The desk decides both which outlet is recorded and whether there is an entry.
 */
import { type Membership, newRecordId } from '@/core/database';
import { NO_BALANCE, type Seen } from '../rules/balance';
import { pointsOnCredit } from '../rules/points';
import { findMembersByPhone, type MemberKeeper, uuidOrNull, withoutBlanks, writeEntry } from './memberRecords';

interface NewMember {
  name: string;
  /** With the calling code. */
  phone: string;
  email: string;
  dob: Date | null;
  /** In minor units. */
  initialCredit: number;
}

/** At the checkout the outlet registers, and the opening credit is journalled; in the office, the account, and it is not. */
export type RegistrationDesk = 'checkout' | 'office';

export function createMember(terminal: MemberKeeper, details: NewMember, desk: RegistrationDesk): Membership {
  const { db, store, now } = terminal;
  const { generalSetting, outletAuth, membership } = store.getState();
  const { initialCredit } = details;
  // The lookup and the stored record must use this same text, and a number of blanks alone counts
  // as missing.
  const phone = withoutBlanks(details.phone);
  if (!phone) throw new Error('Phone number is required');
  if (findMembersByPhone(db, phone).length > 0) throw new Error('Member with this phone number already exists');

  // Opening credit earns points as a top-up does, at either desk, and none where the settings turn
  // them off.
  const points = pointsOnCredit(initialCredit, membership);
  const isAtCheckout = desk === 'checkout';
  return db.write((tx) => {
    // An empty base in `seen` makes the whole opening balance a change that waits for upload: with
    // 5000 credit, 5000 less 0 is still to be sent.
    const member = tx.create('Membership', {
      id: newRecordId(),
      name: details.name.trim(),
      phone,
      email: details.email.trim() || null,
      dob: details.dob,
      memberCredit: initialCredit,
      memberPoints: points,
      memberRegisteredAt: now(),
      registerOutletId: uuidOrNull(isAtCheckout ? generalSetting.selectedOutlet_id : outletAuth.outletToken),
      registerOutletName: (isAtCheckout ? generalSetting.selectedOutlet_name : outletAuth.outletName) || null,
      seen: JSON.stringify({ base: NO_BALANCE, isNew: true } satisfies Seen),
    });
    // The `INIT-` prefix is what `isOpeningCredit` goes by, and keeps `isTopUp` from taking this
    // for credit that was sold.
    if (isAtCheckout && initialCredit > 0) {
      writeEntry(terminal, {
        memberId: member.id,
        receiptNo: `INIT-${now().getTime()}`,
        grandTotal: initialCredit,
        payments: [{ payMethodName: 'Initial Credit', payAmt: initialCredit }],
        creditEarned: initialCredit,
        pointsEarned: points,
      });
    }
    return member;
  });
}
