/*
 * Finds and runs the procedures that clients call by name. callProcedure first matches schema,
 * name and argument names, then checks the caller's rights, and only then runs the procedure on
 * Records bound to the caller's schema and account. Account setup and referral codes are handled
 * here, vouchers in their own module; a refusal is a thrown error, a result is plain JSON.
 */
import { asText, type Json, type JsonObject } from '../http';
import { registerCompany, seedStarterRows } from './companies';
import { DEFAULT_SCHEMA, SHARED_SCHEMA } from './declaration';
import { Records } from './records';
import { notAllowed, restError } from './refusals';
import type { Caller } from './rights';
import { redeemVouchers, releaseMemberVouchers, reverseRedemptions, voucherUsage } from './vouchers';

interface Procedure {
  /**
   * Tells in which schemas the procedure can be called. Elsewhere it is answered like an unknown
   * name.
   */
  existsIn(schema: string): boolean;
  parameters: string[];
  run(records: Records, args: JsonObject): Json;
}

const inDefault = (schema: string) => schema === DEFAULT_SCHEMA;
const inShared = (schema: string) => schema === SHARED_SCHEMA;
/**
 * Includes the shared schema, where companies live side by side.
 */
const inCompanies = (schema: string) => !inDefault(schema);

/**
 * The id in the arguments counts only if it equals the signed-in account's; a missing one is
 * refused as well.
 */
function ownUserId({ tenant }: Records, claimed: Json | undefined): string {
  if (tenant.userId && claimed === tenant.userId) return tenant.userId;
  throw notAllowed(tenant.userId ?? null, 'An account acts only for itself');
}

/**
 * Can be repeated: an account that already belongs to a company gets that company's id back, and
 * the new title is ignored.
 */
function registerUserCompany(records: Records, args: JsonObject): Json {
  const userId = ownUserId(records, args.p_user_id);
  if (args.p_company_schema !== SHARED_SCHEMA) throw notAllowed(userId, 'A new company starts in the shared schema');
  const existing = records.first('user_companies', { user_id: userId });
  if (existing) return existing.company_id;
  return registerCompany(records, userId, { company_schema: SHARED_SCHEMA, title: asText(args.p_company_title) }).id;
}

/**
 * An existing outlet means the rows are there already. In the shared schema the lookup sees only
 * this account's outlets, so those of others do not prevent the seeding.
 */
function seedDefaults(records: Records, args: JsonObject): Json {
  ownUserId(records, args.p_user_id);
  if (!records.first('outlets')) seedStarterRows(records, asText(args.p_outlet_name) || 'Main Outlet');
  return null;
}

function applyReferralCode(records: Records, args: JsonObject): Json {
  const referral = records.first('referral_codes', { code: asText(args.code).toUpperCase() });
  if (!referral) throw restError('P0001', 'INVALID_REFERRAL_CODE');
  // A set, so that an account applying the same code twice is listed once.
  const usedBy = new Set([...(referral.used_by ?? []), records.tenant.userId ?? '']);
  records.update('referral_codes', { code: referral.code }, { used_by: [...usedBy] });
  return [{ code: referral.code, applied: true }];
}

const PROCEDURES = new Map<string, Procedure>(
  Object.entries({
    register_user_company: {
      existsIn: inDefault,
      parameters: ['p_user_id', 'p_company_schema', 'p_company_title'],
      run: registerUserCompany,
    },
    seed_app_public_defaults: { existsIn: inShared, parameters: ['p_user_id', 'p_outlet_name'], run: seedDefaults },
    apply_onboarding_referral_code: {
      existsIn: inDefault,
      parameters: ['code', 'metadata', 'p_company_id'],
      run: applyReferralCode,
    },
    redeem_vouchers: { existsIn: inCompanies, parameters: ['p'], run: redeemVouchers },
    voucher_usage: { existsIn: inCompanies, parameters: ['p_voucher_ids', 'p_member_id'], run: voucherUsage },
    reverse_voucher_redemptions: {
      existsIn: inCompanies,
      parameters: ['p_transaction_id', 'p_by', 'p_reason'],
      run: reverseRedemptions,
    },
    release_member_vouchers: {
      // Not offered in the shared schema, unlike the other voucher procedures.
      existsIn: (schema: string) => inCompanies(schema) && !inShared(schema),
      parameters: ['p_transaction_id'],
      run: releaseMemberVouchers,
    },
  }),
);

/** A procedure is found by its schema, its name and the names of its arguments together. */
export function callProcedure(caller: Caller, name: string, args: JsonObject): Json {
  const { store, schema, userId } = caller;
  const procedure = PROCEDURES.get(name);
  const given = Object.keys(args).sort().join(', ');
  // Both lists are sorted, so the order of arguments does not matter, but a missing or an extra
  // one does. Even an argument without a value has to be named, as with p_company_id: null.
  if (!procedure?.existsIn(schema) || given !== procedure.parameters.toSorted().join(', ')) {
    throw restError('PGRST202', `Could not find the function ${schema}.${name}(${given}) in the schema cache`);
  }
  if (!userId || !caller.mayEnterSchema()) throw notAllowed(userId, `permission denied for function ${name}`);
  return procedure.run(new Records(store, { schema, userId }), args);
}
