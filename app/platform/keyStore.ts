import { APP_NAME } from '@/core/desktop/appInfo';
import type { KeyStore } from '../secretBox';

/** Long enough to type the password of a locked store; after that the terminal starts without it. */
const LIMIT_MS = 30_000;

async function entryOf(account: string) {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Linux's other store, the kernel's, forgets everything at a restart.
  return new AsyncEntry(APP_NAME, account, { linux: { store: 'secret-service' } });
}

function limited<Result>(work: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    setTimeout(() => reject(new Error('The key store does not answer')), LIMIT_MS).unref();
    work.then(resolve, reject);
  });
}

export const systemKeyStore: KeyStore = {
  read: async (account) => (await limited((await entryOf(account)).getPassword())) ?? null,
  write: async (account, key) => limited((await entryOf(account)).setPassword(key)),
};
