/** Small named texts that outlive the page: one file a key, replaced by write, flush and rename. */
export interface KeyValueStorage {
  getItem(key: string): Promise<string | null>;
  /** The text that the last `setItem` replaced, for a caller that cannot make sense of the current one. */
  getPreviousItem(key: string): Promise<string | null>;
  /** On disk when the promise resolves. Writes land in call order. */
  setItem(key: string, value: string): Promise<void>;
  /** Blocks until the text is on disk; for the last writes of a page that is going away. */
  setItemSync(key: string, value: string): void;
  /** Removes the previous text too. */
  removeItem(key: string): Promise<void>;
  removeItemSync(key: string): void;
  getAllKeys(): Promise<string[]>;
}

/** Keeps secrets at rest unreadable. The same text always seals to the same result. */
export interface SecretBox {
  seal(text: string): string;
  /** Null when the text was not sealed with this terminal's key. */
  open(sealed: string): string | null;
}

export interface ByteRun {
  offset: number;
  bytes: Uint8Array;
}

/**
 * The files of the database folder, synchronously. Failures are thrown. Opening a file ends any earlier hold on it:
 * calls with the older handle are refused from then on.
 */
export interface DatabaseFiles {
  /** A handle, or null when the file is missing and `create` is false. */
  open(name: string, create: boolean): number | null;
  size(handle: number): number;
  /**
   * `length` bytes from each offset, one piece after the other. Beyond the end of the file they are zeros. They are
   * only lent: the next blocking call may overwrite them.
   */
  read(handle: number, offsets: readonly number[], length: number): Uint8Array;
  /** Writes the runs in order and cuts the file to `size`; all of it is on disk when the call returns. */
  write(handle: number, runs: readonly ByteRun[], size: number): void;
  close(handle: number): void;
  /** Of all files in the folder. */
  names(): string[];
  exists(name: string): boolean;
  remove(name: string): void;
  rename(name: string, newName: string): void;
}
