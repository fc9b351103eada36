/*
 * Keeps users and sessions in the records of the back end, and issues and checks the signed tokens
 * that refer to them. A sign-in runs from `userByPassword` through `openSession` to `accessToken`;
 * later requests come in through `identify`, which signs the claims again and compares. Keys are
 * read from the records at each signing, while the sets of issued and expired tokens live in this
 * instance alone.
 */
import { createHmac, randomBytes, randomUUID } from 'node:crypto';
import { asObject, asText, type Json, type JsonObject, parseJson } from '../http';
import type { Records } from './records';
import type { Row } from './tables';

export type User = Row<'users'>;
export type Session = Row<'sessions'>;

/**
 * Only the state 'user' carries ids, so a caller has to check the state before reading them.
 */
type Bearer = { state: 'invalid' | 'expired' | 'anonymous' } | { state: 'user'; userId: string; sessionId: string };

const randomText = (bytes: number) => randomBytes(bytes).toString('hex');
/**
 * Serves two ends: a password is hashed under its user's salt, a token is signed under the signing
 * secret. The base64url form is what a JWT needs for its signature.
 */
const digest = (secret: string | null, text: string) =>
  createHmac('sha256', secret ?? '')
    .update(text)
    .digest('base64url');
const encode = (value: Json) => Buffer.from(JSON.stringify(value)).toString('base64url');
const normalised = (email: string) => email.trim().toLowerCase();

/** Makes the secrets of a new back end. */
export function makeKeys(records: Records): void {
  records.add('keys', { signing_secret: randomText(32), realtime_secret: randomText(32).slice(1) });
}

/** Users, their sessions, and the signed tokens that stand for them. */
export class Accounts {
  /**
   * Read when a token is signed, so a change leaves earlier tokens as they were.
   */
  tokenSeconds = 3600;
  /** A sign-up with a known address is then not refused: it gets a made-up user without identities. */
  hidesKnownEmails = false;
  /** Tokens expired on the server alone: they still look good to their holders. */
  private readonly expired = new Set<string>();
  /**
   * Filled by `accessToken`, so that `expireTokens` knows what to mark.
   */
  private readonly issued = new Set<string>();

  constructor(private readonly records: Records) {}

  /**
   * The claims hold no time and no random part, so each read gives the same key while the signing
   * secret stays.
   */
  get anonKey(): string {
    return this.sign({ role: 'anon' });
  }

  get realtimeSecret(): string {
    return this.records.first('keys')?.realtime_secret ?? '';
  }

  addUser(email: string, password: string, details: { id?: string; metadata?: JsonObject } = {}): User {
    const salt = randomText(16);
    // The order of the spread lets `details` replace the empty metadata and set an id, but not the
    // address or the password fields.
    return this.records.add('users', {
      metadata: {},
      ...details,
      email: normalised(email),
      password_salt: salt,
      password_hash: digest(salt, password),
    });
  }

  userByEmail(email: string): User | undefined {
    return this.records.first('users', { email: normalised(email) });
  }

  /**
   * An unknown address and a wrong password both give undefined, so the caller cannot tell them
   * apart.
   */
  userByPassword(email: string, password: string): User | undefined {
    const user = this.userByEmail(email);
    return user && user.password_hash === digest(user.password_salt, password) ? user : undefined;
  }

  userOf(session: Session): User | undefined {
    return this.records.first('users', { id: session.user_id ?? '' });
  }

  openSession(user: User): Session {
    return this.records.add('sessions', { user_id: user.id, refresh_token: randomText(16) });
  }

  session(id: string): Session | undefined {
    return this.records.first('sessions', { id });
  }

  /** A refresh token is good once. The one before it still leads to its successor, for an answer that got lost. */
  renewSession(token: string): Session | undefined {
    const successor = { refresh_token: randomText(16), previous_refresh_token: token };
    // The update has to be tried first. Renewing A stores B with A as its predecessor; A sent
    // again matches no current token, but finds the session by its predecessor and gets B. Once B
    // is renewed to C, the predecessor is B and A finds nothing.
    return (
      this.records.update('sessions', { refresh_token: token }, successor)[0] ??
      this.records.first('sessions', { previous_refresh_token: token })
    );
  }

  sessionsOf(userId: string | undefined): Session[] {
    return this.records.rows('sessions', { user_id: userId });
  }

  endSessions(sessions: Session[]): void {
    for (const { id } of sessions) this.records.remove('sessions', { id });
  }

  accessToken(session: Session, user: User): { token: string; expiresAt: number } {
    const iat = Math.floor(Date.now() / 1000);
    // The random `jti` keeps tokens of the same second apart. Without it, one issued right after
    // `expireTokens` could equal an expired one and be refused.
    const claims = { sub: user.id, email: user.email, role: 'authenticated', aud: 'authenticated', jti: randomUUID() };
    const token = this.sign({ ...claims, session_id: session.id, iat, exp: iat + this.tokenSeconds });
    this.issued.add(token);
    return { token, expiresAt: iat + this.tokenSeconds };
  }

  /** Expires every access token handed out since this start. */
  expireTokens(): void {
    // Tokens issued later are not in the set, so a renewed session works again.
    for (const token of this.issued) this.expired.add(token);
  }

  /** Who an "Authorization" header stands for. */
  identify(authorization: string | undefined): Bearer {
    if (authorization === undefined) return { state: 'anonymous' };
    const token = authorization.replace(/^Bearer /i, '');
    const claims = asObject(parseJson(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString()));
    // Signing the claims anew must give the very same text, so a change to the header, the claims
    // or the signature makes the token invalid. This relies on `sign` being repeatable.
    if (token !== this.sign(claims)) return { state: 'invalid' };
    // Without this line the anonymous key, which has no `sub`, would be taken for a user.
    if (claims.role === 'anon') return { state: 'anonymous' };
    // `exp` is in seconds and the clock in milliseconds. The second named by `exp` already counts
    // as expired.
    if (this.expired.has(token) || Number(claims.exp) * 1000 <= Date.now()) return { state: 'expired' };
    return { state: 'user', userId: asText(claims.sub), sessionId: asText(claims.session_id) };
  }

  private sign(claims: JsonObject): string {
    const signed = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
    return `${signed}.${digest(this.records.first('keys')?.signing_secret ?? null, signed)}`;
  }
}
