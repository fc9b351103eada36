/*
 * Builds the request texts and signatures for three payment gateways. Each signature depends on
 * the exact bytes, so members are first put in a fixed order, at every depth where they nest.
 * Revenue Monster gets a text to be signed elsewhere, Fiuu a finished form with an HMAC over its
 * values, and YeahPay a plain SHA-256 over salt and JSON.
 */
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

type Members = [name: string, value: unknown][];

/**
 * Returns a copy. `change` gets the members of each object and `keeps` the elements of each list,
 * both before their contents are copied in turn.
 */
function mapMembersDeep(value: unknown, change: (members: Members) => Members, keeps: (element: unknown) => boolean) {
  const copy = (inner: unknown): unknown => mapMembersDeep(inner, change, keeps);
  if (Array.isArray(value)) return value.filter(keeps).map(copy);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(change(Object.entries(value)).map(([name, member]) => [name, copy(member)]));
}

/**
 * Sorts in place, so it needs an array of its own, as `Object.entries` gives. Capitals come before
 * small letters, whatever the locale.
 */
const byName = <Value>(members: [string, Value][]) => members.sort(([a], [b]) => (a < b ? -1 : 1));
const isPresent = (value: unknown) => value !== null && value !== undefined;

export function sortKeysDeep(value: unknown): unknown {
  return mapMembersDeep(value, byName, () => true);
}

export function stripNullsDeep(value: unknown): unknown {
  return mapMembersDeep(value, (members) => members.filter(([, member]) => isPresent(member)), isPresent);
}

/** Of the UTF-8 bytes: `btoa` alone fails on a Chinese name. */
export function base64Of(text: string): string {
  return btoa(Array.from(utf8ToBytes(text), (byte) => String.fromCharCode(byte)).join(''));
}

/** Revenue Monster checks the signature against its own JSON of the request, which escapes these three. */
export function revenueMonsterJson(request: object): string {
  const escaped = (character: string) => `\\u00${character.charCodeAt(0).toString(16)}`;
  return JSON.stringify(sortKeysDeep(request)).replace(/[<>&]/g, escaped);
}

export function revenueMonsterSignedText(request: object, url: string, nonceStr: string, timestamp: string): string {
  const data = base64Of(revenueMonsterJson(request));
  return `data=${data}&method=post&nonceStr=${nonceStr}&requestUrl=${url}&signType=sha256&timestamp=${timestamp}`;
}

/** The members and their signature, as the body of a form. */
export function signedFiuuForm(members: Record<string, string>, secretKey: string): string {
  const values = byName(Object.entries(members)).map(([, value]) => value);
  // Signs the bare values, joined without names or separators; percent-encoding comes later and is
  // not part of what is signed.
  const signature = bytesToHex(hmac(sha256, utf8ToBytes(secretKey), utf8ToBytes(values.join(''))));
  return byName(Object.entries({ ...members, signature }))
    .map((member) => member.map(encodeURIComponent).join('='))
    .join('&');
}

export function yeahPaySign(salt: string, data: object): string {
  return bytesToHex(sha256(utf8ToBytes(salt + JSON.stringify(sortKeysDeep(stripNullsDeep(data))))));
}
