import type { KeyValueStorage, SecretBox } from '@/core/desktop';

/** One back end's sign-in session: sealed on disk, and kept in memory because every request reads it. */
interface SessionVault {
  read(): Promise<string | null>;
  /** Null drops the session. */
  write(session: string | null): Promise<void>;
}

/** Sessions are kept by host, so that a token never travels to another back end. */
export function openSessionVault(storage: KeyValueStorage, secretBox: SecretBox, host: string): SessionVault {
  const key = `backend-session:${host}`;
  let session: Promise<string | null> | undefined;

  async function load(): Promise<string | null> {
    const sealed = await storage.getItem(key);
    if (sealed === null) return null;
    return secretBox.open(sealed) ?? secretBox.open((await storage.getPreviousItem(key)) ?? sealed);
  }

  return {
    read() {
      session ??= load().catch((error) => {
        console.error('[supabase] The stored session could not be read:', error);
        return null;
      });
      return session;
    },
    async write(next) {
      session = Promise.resolve(next);
      try {
        await (next === null ? storage.removeItem(key) : storage.setItem(key, secretBox.seal(next)));
      } catch (error) {
        console.error('[supabase] The stored session could not be changed:', error);
      }
    },
  };
}
