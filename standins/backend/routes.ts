/*
 * Takes a request from its path to the service that answers it. Keys and bearer tokens are checked
 * on the way, and for the REST interface a Caller is made that carries the user and schema into
 * the table or procedure. The order of the checks decides which refusal a request with several
 * faults gets.
 */
import { type Answer, asObject, type Call, Refusal } from '../http';
import type { Accounts } from './accounts';
import { answerAuth } from './auth';
import { DEFAULT_SCHEMA } from './declaration';
import type { Fault } from './faults';
import { type Announce, FUNCTIONS } from './functions';
import { callProcedure } from './procedures';
import { restError } from './refusals';
import { answerTable } from './rest';
import { Caller } from './rights';
import type { Store } from './store';

export interface Services {
  store: Store;
  accounts: Accounts;
  announce: Announce;
}

const notFound = (message: string) => new Refusal({ status: 404, body: { code: 'NOT_FOUND', message } });

export function schemaNamedBy({ method, headers }: Call): string {
  // Reads and writes name their schema in different headers; a header meant for the other kind is
  // ignored.
  return headers[method === 'GET' || method === 'HEAD' ? 'accept-profile' : 'content-profile'] ?? DEFAULT_SCHEMA;
}

function checkApiKey({ headers }: Call, accounts: Accounts): void {
  if (headers.apikey === accounts.anonKey) return;
  const message = headers.apikey ? 'Invalid API key' : 'No API key found in request';
  throw new Refusal({ status: 401, body: { message } });
}

/**
 * Gives null for a bearer that is neither a user nor refused, which means the anonymous caller.
 */
function userIdOf(call: Call, accounts: Accounts): string | null {
  const bearer = accounts.identify(call.headers.authorization);
  if (bearer.state === 'expired') throw restError('PGRST303', 'JWT expired');
  if (bearer.state === 'invalid') throw restError('PGRST301', 'No suitable key or wrong key type');
  return bearer.state === 'user' ? bearer.userId : null;
}

/** What the hosted back end answers when nothing goes wrong on the way. Refusals are thrown. */
export function route(call: Call, { store, accounts, announce }: Services, faults: Fault[]): Answer {
  // "/rest/v1/rpc/voucher_usage" gives the service "rest" and the name "rpc/voucher_usage". A path
  // that does not match leaves the service undefined.
  const [, service, name = ''] = /^\/(auth|rest|functions|storage)\/v1\/(.*)$/.exec(call.path) ?? [];
  if (!service) throw notFound(`No route for ${call.path}`);
  // Comes before the key check, so the health request needs no key.
  if (service === 'auth' && name === 'health') return { status: 200, body: { name: 'stand-in' } };
  if (service === 'auth' || service === 'rest') checkApiKey(call, accounts);
  // Leaves before the bearer token is read, so an expired one does not refuse an auth request at
  // this point.
  if (service === 'auth') return answerAuth(call, accounts, name);

  const userId = userIdOf(call, accounts);
  if (service === 'storage') throw notFound('Bucket not found');
  if (service === 'functions') {
    const run = FUNCTIONS.get(name);
    if (!run) throw notFound('Requested function was not found');
    return run(asObject(call.body), store, announce);
  }
  // Throws for a schema that is not served, before any table or procedure is looked up.
  const caller = new Caller(store, userId, schemaNamedBy(call));
  if (name.startsWith('rpc/')) return { status: 200, body: callProcedure(caller, name.slice(4), asObject(call.body)) };
  return answerTable(call, caller, name, faults);
}
