import dayjs from 'dayjs';
import { unsentOf } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import type { Row } from '../../rules/columns';
import type { PointsExpiry } from '../../rules/memberRows';
import type { CompanyScope } from '../foundations/companyScope';
import { openTable } from '../foundations/tableTurns';

export const MEMBERS = 'membership';
export const JOURNAL = 'membership_transaction';

const LATE_ENTRY_DAYS = 7;

/** Older history, as a first sync brings it, moves no money. */
export const isRecent = ({ now }: Pick<Terminal, 'now'>, time: Date | string) =>
  dayjs(now()).subtract(LATE_ENTRY_DAYS, 'day').isBefore(time);

/** Members and their journal take turns together, since an upload judges the one by the other. */
export const openMemberTables = (terminal: Terminal) => openTable(terminal, MEMBERS);

export const unsentEntries = ({ db }: Pick<Terminal, 'db'>) => unsentOf(db, 'MembershipTransaction');

export function withOwner({ schema, ownerId }: CompanyScope, row: Row): Row {
  return schema === SHARED_SCHEMA && ownerId ? { ...row, owned_user_id: ownerId } : row;
}

/** Members belong to the company, so every outlet's terminals go by the same outlet's switch. */
export function pointsExpiryOf({ db, now }: Terminal): PointsExpiry {
  return { isEnabled: db.query('OutletV2').first()?.isPointsExpiryEnabled === true, now: now() };
}
