import { DAY_MS } from '@/core/durations';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import type { Row } from '../../rules/columns';
import { isUuid } from '../../rules/columns';
import { MEMBER_VOUCHER_COLUMNS, memberVoucherRows } from '../../rules/voucherRows';
import type { CompanyScope } from '../foundations/companyScope';
import { readAllRows, rowsOf } from '../foundations/fetchPaged';
import { logFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';
import { storeRows } from '../masterData/tablePull';
import { postDashboardApi } from './dashboard';
import { callProcedure } from './procedures';

// The terminal never edits a member's copy: the dashboard gives and revokes it, the back end holds it and counts it down.

const TABLE = 'member_vouchers';
const ENDED_KEPT_MS = 30 * DAY_MS;
const OF_ONE_MEMBER = 200;

const select = (scope: CompanyScope) => scope.from(TABLE).select(MEMBER_VOUCHER_COLUMNS);

/** The shared schema has no copies, so there the work is left out. */
async function inTurn(terminal: Terminal, work: (scope: CompanyScope) => Promise<unknown>): Promise<void> {
  const { scope, runner } = await openTable(terminal, TABLE);
  if (scope.schema !== SHARED_SCHEMA) await runner.run(() => work(scope));
}

function storeCopies({ db, now }: Terminal, scope: CompanyScope, rows: Row[]): void {
  scope.generation.assertCurrent();
  db.write((tx) => storeRows(tx, memberVoucherRows(now()), rows));
}

/** All active copies, and those that ended in the last 30 days. */
export function syncMemberVouchersSupa(terminal: Terminal): Promise<void> {
  return inTurn(terminal, async (scope) => {
    const since = new Date(terminal.now().getTime() - ENDED_KEPT_MS);
    const buildPageQuery = () => select(scope).or(`status.eq.active,updated_at.gte.${since.toISOString()}`);
    storeCopies(terminal, scope, await readAllRows({ table: TABLE, buildPageQuery, cursorField: 'id' }));
    terminal.db.write((tx) =>
      tx.deleteAll(tx.query('MemberVoucher').where("status != 'active' AND updatedAt < $0", since)),
    );
  });
}

export async function syncMemberVoucherById(terminal: Terminal, id: string): Promise<void> {
  if (!isUuid(id)) return;
  await inTurn(terminal, async (scope) => {
    const rows = rowsOf(TABLE, await select(scope).eq('id', id));
    storeCopies(terminal, scope, rows);
    if (rows.length === 0) terminal.db.write((tx) => tx.delete('MemberVoucher', id));
  });
}

const logPullFailure = (error: unknown) => logFailure('Member vouchers were not pulled:', error);

/** Never fails. */
export async function syncMemberVouchersForMember(terminal: Terminal, memberId: string): Promise<void> {
  if (!terminal.backend.isAppOnline()) return;
  await inTurn(terminal, async (scope) => {
    const newest = select(scope)
      .eq('member_id', memberId)
      .order('issued_at', { ascending: false })
      .limit(OF_ONE_MEMBER);
    storeCopies(terminal, scope, rowsOf(TABLE, await newest));
  }).catch(logPullFailure);
}

/** Gives null, or the message of the failure. */
export async function giveMemberVoucher(terminal: Terminal, voucherId: string, memberId: string, issuedBy: string) {
  const { error } = await postDashboardApi(terminal, '/member-vouchers', {
    voucherId,
    memberIds: [memberId],
    issuedBy,
  });
  if (!error) await syncMemberVouchersForMember(terminal, memberId);
  return error?.message ?? null;
}

/** Gives null, or the message of the failure. */
export async function revokeMemberVoucher(terminal: Terminal, copyId: string, by: string) {
  const { error } = await postDashboardApi(terminal, `/member-vouchers/${encodeURIComponent(copyId)}/revoke`, { by });
  if (!error) await syncMemberVoucherById(terminal, copyId).catch(logPullFailure);
  return error?.message ?? null;
}

/** Frees the copies that a guest asked for on this bill. A hold that is not released lapses after a day. */
export function releaseHoldsForTransaction(terminal: Terminal, billId: string): Promise<void> {
  return inTurn(terminal, async (scope) => {
    await callProcedure(scope, 'release_member_vouchers', { p_transaction_id: billId });
    const heldIds = terminal.db.query('MemberVoucher').where('heldByTransactionId == $0', billId).keys();
    if (heldIds.length > 0) storeCopies(terminal, scope, rowsOf(TABLE, await select(scope).in('id', heldIds)));
  });
}
