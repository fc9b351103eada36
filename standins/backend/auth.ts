/*
 * Answers the authentication requests of a client: sign-up, tokens, sign-out, password recovery
 * and the current user. `answerAuth` picks a handler by method and name, and the handler reads the
 * call and leaves users and sessions to `Accounts`. Whatever hands out tokens ends in `signedIn`,
 * and whatever needs a signed-in user begins with `sessionOf`. Refusals are thrown, so a returned
 * answer is always a success.
 */
import { randomUUID } from 'node:crypto';
import { type Answer, asObject, asText, type Call } from '../http';
import type { Accounts, Session, User } from './accounts';
import { authError } from './refusals';

const MIN_PASSWORD_LENGTH = 6;

/**
 * Picks its fields one by one, which keeps the salt and the hash of the password out of the
 * answer. An address counts as confirmed from the moment the user was created.
 */
function userRecord({ id, email, metadata, created_at }: User) {
  return {
    id,
    aud: 'authenticated',
    role: 'authenticated',
    email,
    email_confirmed_at: created_at,
    app_metadata: { provider: 'email', providers: ['email'] },
    user_metadata: metadata,
    identities: [{ id, user_id: id, identity_id: id, provider: 'email', identity_data: { email, sub: id } }],
    created_at,
  };
}

function signedIn(accounts: Accounts, session: Session, user: User): Answer {
  const { token, expiresAt } = accounts.accessToken(session, user);
  // The expiry is given twice, as a duration and as a moment in seconds: 3600, and the time of
  // issue plus 3600.
  const body = {
    access_token: token,
    token_type: 'bearer',
    expires_in: accounts.tokenSeconds,
    expires_at: expiresAt,
    refresh_token: session.refresh_token,
    user: userRecord(user),
  };
  return { status: 200, body };
}

function emailOf(call: Call): string {
  const email = asText(asObject(call.body).email).trim();
  // Asks only for text without spaces on both sides of a single @, so "a@b" passes and "a b@c"
  // does not.
  if (/^[^@\s]+@[^@\s]+$/.test(email)) return email;
  throw authError(400, 'validation_failed', 'Unable to validate email address: invalid format');
}

function sessionOf(call: Call, accounts: Accounts): { session: Session; user: User } {
  const bearer = accounts.identify(call.headers.authorization);
  if (bearer.state !== 'user') throw authError(403, 'bad_jwt', `invalid JWT: token is ${bearer.state}`);
  // A good signature is not enough: the session must still exist, so a token stops working here at
  // sign-out, even before it expires.
  const session = accounts.session(bearer.sessionId);
  const user = session && accounts.userOf(session);
  // Covers a session that is gone as well as one whose user is gone.
  if (!user) throw authError(403, 'session_not_found', 'Session from session_id claim in JWT does not exist');
  return { session, user };
}

function grantToken(call: Call, accounts: Accounts): Answer {
  const { email, password, refresh_token } = asObject(call.body);
  const grant = call.query.get('grant_type');
  if (grant === 'password') {
    const user = accounts.userByPassword(asText(email), asText(password));
    if (!user) throw authError(400, 'invalid_credentials', 'Invalid login credentials');
    return signedIn(accounts, accounts.openSession(user), user);
  }
  if (grant !== 'refresh_token') throw authError(400, 'invalid_credentials', 'unsupported_grant_type');
  // The session comes back with the successor of the token that was sent, and `signedIn` passes
  // that on.
  const session = accounts.renewSession(asText(refresh_token));
  const user = session && accounts.userOf(session);
  if (!user) throw authError(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found');
  return signedIn(accounts, session, user);
}

function signUp(call: Call, accounts: Accounts): Answer {
  const email = emailOf(call);
  const { password, data } = asObject(call.body);
  if (asText(password).length < MIN_PASSWORD_LENGTH) {
    throw authError(422, 'weak_password', `Password should be at least ${MIN_PASSWORD_LENGTH} characters.`);
  }
  // Looked up only after the password has passed, so a short one is refused alike for known and
  // new addresses.
  const known = accounts.userByEmail(email);
  if (known && accounts.hidesKnownEmails) {
    // Nothing is stored and no session is opened. The random id and the sender's own metadata
    // replace those of the account, and no tokens are given.
    return {
      status: 200,
      body: { ...userRecord({ ...known, id: randomUUID(), metadata: asObject(data) }), identities: [] },
    };
  }
  if (known) throw authError(422, 'user_already_exists', 'User already registered');
  const user = accounts.addUser(email, asText(password), { metadata: asObject(data) });
  return signedIn(accounts, accounts.openSession(user), user);
}

function signOut(call: Call, accounts: Accounts): Answer {
  const { session, user } = sessionOf(call, accounts);
  const scope = call.query.get('scope') ?? 'global';
  // For 'local' only the caller's session matches, since both sides are true. For 'others' the
  // right side is false, so all but the caller's match; an unknown scope acts the same way.
  const ends = ({ id }: Session) => scope === 'global' || (id === session.id) === (scope === 'local');
  accounts.endSessions(accounts.sessionsOf(user.id).filter(ends));
  return { status: 204 };
}

/** Like the real one, it does not tell whether the address has an account. */
function recover(call: Call): Answer {
  // Called for its refusal of a malformed address; the result is not needed.
  emailOf(call);
  return { status: 200, body: {} };
}

const ROUTES = new Map<string, (call: Call, accounts: Accounts) => Answer>([
  ['POST token', grantToken],
  ['POST signup', signUp],
  ['POST logout', signOut],
  ['POST recover', recover],
  ['GET user', (call, accounts) => ({ status: 200, body: userRecord(sessionOf(call, accounts).user) })],
]);

/** Answers a request to "/auth/v1/<name>". */
export function answerAuth(call: Call, accounts: Accounts, name: string): Answer {
  // The method is part of the key, so a known name with another method gets the 404 too.
  const route = ROUTES.get(`${call.method} ${name}`);
  if (!route) throw authError(404, 'not_found', `No route for ${call.method} ${call.path}`);
  return route(call, accounts);
}
