import { text } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

/** The account to which the records of all other types belong. None between a logout and the next sign-in. */
export const DataOwner = recordType({ key: 'userId', properties: { userId: text } });

/** The terminal has had everything of this outlet, so it can sell there without a network. */
export const SyncedOutlet = recordType({ key: 'outletId', properties: { outletId: text } });

/** A database that was set aside, and whose unsent records are here now. */
export const TakenOverFile = recordType({
  key: 'fileName',
  properties: { fileName: text },
  unsent: { isCommon: true },
});

/** An unsent record of an account that is not signed in. So no query for its own type can find it. */
export const ParkedRecord = recordType({
  key: 'id',
  properties: {
    id: text,
    ownerId: text,
    type: text,
    /** As `packRecord` gives it. */
    record: text,
  },
});
export type ParkedRecord = RecordOf<typeof ParkedRecord>;
