/*
 * Shapes stored staff punches for upload: `punchesBySchema` picks those the signed-in account may
 * send and groups them, and `toStaffTimePunchRow` turns one into a database row.
 */
import type { StaffTimePunchV2 } from '@/core/database';
import { groupBy } from '@/core/lists';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { PendingPunch } from '@/core/store';

export type StaffPunchRecord = PendingPunch;
export type PunchType = StaffPunchRecord['punchType'];

/**
 * Empty operator and terminal ids become null. The owner column is added only for the shared
 * schema, with the session's user standing in for a missing owner.
 */
export function toStaffTimePunchRow(punch: StaffTimePunchV2, sessionUserId = '') {
  return {
    id: punch.id,
    operator_id: punch.operatorId || null,
    operator_name: punch.operatorName,
    outlet_id: punch.outletId,
    punch_type: punch.punchType,
    punched_at: punch.punchedAt.toISOString(),
    pos_id: punch.posId || null,
    source: 'pos',
    ...(punch.companySchema === SHARED_SCHEMA && { owned_user_id: punch.ownedUserId || sessionUserId }),
  };
}

/** The punches that this account may send, by company schema. Another account's wait until it signs in again. */
export function punchesBySchema(punches: readonly StaffTimePunchV2[], userId: string): Map<string, StaffTimePunchV2[]> {
  // A punch without a schema is left out; one without an owner goes with whichever account is
  // signed in.
  const own = punches.filter(
    ({ companySchema, ownedUserId }) => companySchema && (!ownedUserId || ownedUserId === userId),
  );
  return groupBy(own, ({ companySchema }) => companySchema);
}
