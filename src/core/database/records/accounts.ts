import { date, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

/** The account to which the records of all other types belong. None between a logout and the next sign-in. */
export const DataOwner = recordType({
  key: 'userId',
  properties: {
    userId: text,
    /** Empty where companies share their tables, and each row belongs to an account. */
    companyId: withDefault(text, ''),
  },
});
export type DataOwner = RecordOf<typeof DataOwner>;

/** The terminal has had everything of this outlet, so it can sell there without a network. */
export const SyncedOutlet = recordType({ key: 'outletId', properties: { outletId: text } });

/** Until when this terminal had sold as one POS of an outlet when the bills that say so left it. */
export const SoldAs = recordType({
  key: 'place',
  properties: {
    /** The outlet's id and the POS, joined by a blank. */
    place: text,
    until: date,
  },
});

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
    /** The company whose accounts can all send it, if any. */
    companyId: withDefault(text, ''),
    type: text,
    /** As `packRecord` gives it. */
    record: text,
  },
});
export type ParkedRecord = RecordOf<typeof ParkedRecord>;
