import { createCipheriv, createDecipheriv, createHmac, randomBytes, randomUUID } from 'node:crypto';
import path from 'node:path';
import type { SecretBox } from '@/core/desktop/storage';
import { readTextIfPresent, replaceFile } from './durableFiles';

/** The operating system's store of passwords. Both calls fail when it is locked or missing. */
export interface KeyStore {
  read(account: string): Promise<string | null>;
  write(account: string, key: string): Promise<void>;
}

const KEY_FILE = 'secret.key';
/** Names this data folder's entry in the key store. While it exists, no other entry is ever made. */
const ACCOUNT_FILE = 'secret.account';
const PREFIX = 'sealed1:';
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

const newKey = () => randomBytes(32).toString('base64');
const mac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest();

/** AES-256-GCM with a nonce that is a keyed hash of the text: equal texts seal alike, different ones share no nonce. */
function sealWith(key: string, text: string): string {
  const nonce = mac(mac(key, 'nonce'), text).subarray(0, NONCE_LENGTH);
  const cipher = createCipheriv('aes-256-gcm', mac(key, 'cipher'), nonce);
  return PREFIX + Buffer.concat([nonce, cipher.update(text), cipher.final(), cipher.getAuthTag()]).toString('base64');
}

function openWith(key: string | null, sealed: string): string | null {
  if (!key || !sealed.startsWith(PREFIX)) return null;
  try {
    const bytes = Buffer.from(sealed.slice(PREFIX.length), 'base64');
    const decipher = createDecipheriv('aes-256-gcm', mac(key, 'cipher'), bytes.subarray(0, NONCE_LENGTH), {
      authTagLength: TAG_LENGTH,
    }).setAuthTag(bytes.subarray(-TAG_LENGTH));
    return Buffer.concat([decipher.update(bytes.subarray(NONCE_LENGTH, -TAG_LENGTH)), decipher.final()]).toString();
  } catch {
    return null;
  }
}

/** The data folder's key from the key store, made there at the very first start. Null when there is none to be had. */
export async function loadStoredKey(folder: string, store: KeyStore): Promise<string | null> {
  try {
    const knownAccount = readTextIfPresent(path.join(folder, ACCOUNT_FILE));
    if (knownAccount !== null) return await store.read(knownAccount);
    if (readTextIfPresent(path.join(folder, KEY_FILE)) !== null) return null;

    const [account, key] = [randomUUID(), newKey()];
    await store.write(account, key);
    if ((await store.read(account)) !== key) return null;
    replaceFile(path.join(folder, ACCOUNT_FILE), account);
    return key;
  } catch {
    return null;
  }
}

/**
 * Without the key store's key, texts are sealed with a key file. That replaces nothing: what the key store's key
 * sealed counts as missing for now, and opens again once the store is back.
 */
export function createSecretBox(folder: string, storedKey: string | null): SecretBox {
  const keyFile = path.join(folder, KEY_FILE);
  let fileKey = readTextIfPresent(keyFile);
  const sealingKey = () => {
    const existing = storedKey || fileKey;
    if (existing) return existing;
    const key = newKey();
    replaceFile(keyFile, key);
    fileKey = key;
    return key;
  };
  return {
    seal: (text) => sealWith(sealingKey(), text),
    open: (sealed) => openWith(storedKey, sealed) ?? openWith(fileKey, sealed),
  };
}
