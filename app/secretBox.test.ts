/*
 * Tests the sealing of texts across restarts. The start helper plays one launch of the program: it
 * loads a folder's key from a given key store and builds a box on it. Calling it again on the same
 * folder with another store shows what survives while the store is locked, empty or back.
 */
import fs from 'node:fs';
import path from 'node:path';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it } from 'vitest';
import { createSecretBox, type KeyStore, loadStoredKey } from './secretBox';

function keyStoreOf(entries: Map<string, string>): KeyStore {
  return {
    read: async (account) => entries.get(account) ?? null,
    write: async (account, key) => void entries.set(account, key),
  };
}
const refuse = () => Promise.reject(new Error('locked'));
const LOCKED: KeyStore = { read: refuse, write: refuse };
const start = async (folder: string, store: KeyStore) => createSecretBox(folder, await loadStoredKey(folder, store));

it('seals a text alike after a restart, with a key file for the user alone where there is no key store', async () => {
  const folder = temporaryFolder();
  const sealed = (await start(folder, LOCKED)).seal('sk_live_käse');
  // The store works now, but the key file already exists, so loadStoredKey makes no entry and the
  // file's key goes on sealing.
  const box = await start(folder, keyStoreOf(new Map()));
  expect([box.seal('sk_live_käse'), box.open(sealed), box.open(box.seal(''))]).toEqual([sealed, 'sk_live_käse', '']);
  expect(sealed + Buffer.from(sealed.slice(8), 'base64')).not.toContain('sk_live');
  if (process.platform !== 'win32') expect(fs.statSync(path.join(folder, 'secret.key')).mode & 0o777).toBe(0o600);
});

it('counts what does not open as missing', () => {
  const box = createSecretBox(temporaryFolder(), null);
  const sealed = box.seal('token');
  // Index 26 is the 19th character after the prefix and lies behind the nonce, whose 12 bytes fill
  // 16 characters, so the ciphertext is altered and the tag no longer fits.
  const altered = sealed.slice(0, 26) + (sealed[26] === 'A' ? 'B' : 'A') + sealed.slice(27);
  expect([altered, sealed.slice(0, 20), 'token', ''].map(box.open)).toEqual([null, null, null, null]);
});

it('loses nothing to a key store that is locked or empty for a while', async () => {
  const [folder, entries, emptied] = [temporaryFolder(), new Map<string, string>(), new Map<string, string>()];
  const before = (await start(folder, keyStoreOf(entries))).seal('before');
  expect(fs.readdirSync(folder)).toEqual(['secret.account']);

  const whileLocked = await start(folder, LOCKED);
  const meanwhile = whileLocked.seal('meanwhile');
  expect(whileLocked.open(before)).toBeNull();
  // The account file exists, so an empty store gets no new key, which could not open what the old
  // one sealed.
  await start(folder, keyStoreOf(emptied));
  expect(emptied.size).toBe(0);

  const after = await start(folder, keyStoreOf(entries));
  expect([after.open(before), after.open(meanwhile), after.seal('before')]).toEqual(['before', 'meanwhile', before]);
});
