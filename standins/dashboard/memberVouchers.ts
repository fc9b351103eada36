/*
 * Issues copies of a voucher to members and revokes single copies, on behalf of the dashboard.
 * Both handlers refuse companies in the shared schema, change member_vouchers, and then announce
 * each changed copy to the company's outlets.
 */
import { stamp } from '../backend/columns';
import { SHARED_SCHEMA } from '../backend/declaration';
import { type Answer, asList, asObject, asText } from '../http';
import { type CompanyCall, failure, type Route } from './route';

const NOT_IN_SHARED_SCHEMA = failure(400, 'This company has no member vouchers');

/**
 * Goes to each outlet of the company, as the copy itself is sent with no outlet.
 */
function tellTerminals({ records, announce }: CompanyCall, id: string): void {
  const outletIds = records.rows('outlets').map((outlet) => outlet.id);
  announce(outletIds, 'update_data', { dbTable: 'member_vouchers', id });
}

function give(call: CompanyCall): Answer {
  const { records } = call;
  if (records.tenant.schema === SHARED_SCHEMA) return NOT_IN_SHARED_SCHEMA;
  const { voucherId, memberIds } = asObject(call.body);
  const voucher = records.first('vouchers', { id: asText(voucherId) });
  if (!voucher) return failure(404, 'Voucher not found');
  const ids = asList(memberIds).map(asText);
  // All members are looked up before anything is stored, so one unknown id, or an empty list,
  // issues nothing.
  if (ids.length === 0 || ids.some((id) => !records.first('membership', { id })))
    return failure(404, 'Member not found');

  const uses = voucher.issue_uses ?? 1;
  // The end date is fixed when the copy is issued; a later change of the voucher's period does not
  // move it. A voucher without a period gives null, which means no expiry.
  const expires_at = voucher.isVoucherInDuration === false ? voucher.voucherPeriodTo : null;
  const copies = records.seed(
    'member_vouchers',
    ids.map((member_id) => ({ voucher_id: voucher.id, member_id, uses_total: uses, uses_left: uses, expires_at })),
  );
  for (const { id } of copies) tellTerminals(call, id);
  return { status: 200, body: { issued: copies.length } };
}

function revoke(call: CompanyCall): Answer {
  const { records, parameters } = call;
  if (records.tenant.schema === SHARED_SCHEMA) return NOT_IN_SHARED_SCHEMA;
  // Asking for an active copy makes a used or already revoked one a 404, with no announcement.
  const where = { id: parameters[0] ?? '', status: 'active' };
  const [copy] = records.update('member_vouchers', where, { status: 'revoked', updated_at: stamp() });
  if (!copy) return failure(404, 'No such active voucher');
  tellTerminals(call, copy.id);
  return { status: 200, body: { ok: true } };
}

export const MEMBER_VOUCHER_ROUTES: Route[] = [
  { method: 'POST', path: /^\/member-vouchers$/, answer: give },
  { method: 'POST', path: /^\/member-vouchers\/([^/]+)\/revoke$/, answer: revoke },
];
