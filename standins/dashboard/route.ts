import type { Announce } from '../backend/functions';
import type { Records } from '../backend/records';
import type { Answer, Call } from '../http';

/** A request whose token has been found to belong to the company that it names. */
export interface CompanyCall extends Call {
  records: Records;
  announce: Announce;
  /** What the route's pattern caught, decoded. */
  parameters: string[];
  /** Replaces the header that names an invoice's file. */
  invoiceDisposition: string | null;
}

/** An answer that is no JSON. */
export interface RawAnswer {
  status: number;
  headers: Record<string, string>;
  content: string | Uint8Array;
}

export interface Route {
  method: 'GET' | 'POST';
  /** Matches what follows "/api/companies/<company id>". */
  path: RegExp;
  answer(call: CompanyCall): Answer | RawAnswer | Promise<Answer | RawAnswer>;
}

export const failure = (status: number, error: string): Answer => ({ status, body: { error } });
