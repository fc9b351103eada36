import { SupabaseRequestError } from '@/core/backend';
import type { CompanyScope } from './companyScope';
import { type Row, rowsOf } from './fetchPaged';

export interface UpsertTarget {
  table: string;
  keyColumn: string;
  /** A column that older back ends lack; their rows go without it. */
  newerColumn?: string;
}

export interface UpsertReport {
  /** Told as each request returns, so that a later failure takes nothing back. */
  onAccepted(keys: string[]): void;
  onRefused(error: SupabaseRequestError): void;
}

const UNKNOWN_COLUMN = 'PGRST204';
/** Answers that speak of the session, the route or the server's load, and not of a row. */
const GENERAL_STATUSES = [401, 404, 408, 429];

function isRefusal(error: unknown): error is SupabaseRequestError {
  if (!(error instanceof SupabaseRequestError) || !error.status) return false;
  return error.status < 500 ? !GENERAL_STATUSES.includes(error.status) : error.status === 500 && !!error.code;
}

/** A bulk upsert writes null into a listed column that a row lacks, so only rows of one shape go together. */
function groupByColumns(rows: Row[]): Row[][] {
  const groups = new Map<string, Row[]>();
  for (const row of rows) {
    const shape = Object.keys(row).join();
    groups.set(shape, [...(groups.get(shape) ?? []), row]);
  }
  return [...groups.values()];
}

async function send(scope: CompanyScope, target: UpsertTarget, rows: Row[]): Promise<string[]> {
  const { table, keyColumn, newerColumn } = target;
  const result = await scope.from(table).upsert(rows, { onConflict: keyColumn }).select(keyColumn);
  if (result.error?.code === UNKNOWN_COLUMN && newerColumn && rows.some((row) => newerColumn in row)) {
    console.warn(`[${table}] ${newerColumn} column missing; uploading without it`);
    const older = rows.map(({ [newerColumn]: _, ...row }) => row);
    return send(scope, target, older);
  }
  return rowsOf(table, result).map((row) => String(row[keyColumn]));
}

async function sendGroup(scope: CompanyScope, target: UpsertTarget, rows: Row[], report: UpsertReport): Promise<void> {
  try {
    const keys = await send(scope, target, rows);
    scope.generation.assertCurrent();
    report.onAccepted(keys);
  } catch (error) {
    if (!isRefusal(error)) throw error;
    if (rows.length > 1) {
      for (const row of rows) await sendGroup(scope, target, [row], report);
      return;
    }
    console.error(`The back end refused row ${rows[0]?.[target.keyColumn]}:`, error);
    report.onRefused(error);
  }
}

/** A refused row holds back no other. Any other failure, such as a time-out, ends the upload and is thrown. */
export async function upsertRows(scope: CompanyScope, target: UpsertTarget, rows: Row[], report: UpsertReport) {
  for (const group of groupByColumns(rows)) await sendGroup(scope, target, group, report);
}
