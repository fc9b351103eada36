import type { Key } from './schema/recordType';

export type Row = Readonly<Record<string, unknown>>;

/** The current snapshot of each record, for as long as anybody holds it: that is all that identity needs. */
export class Snapshots {
  private readonly references = new Map<Key, WeakRef<Row>>();
  private readonly collected = new FinalizationRegistry<Key>((key) => {
    if (!this.get(key)) this.references.delete(key);
  });

  get(key: Key): Row | undefined {
    return this.references.get(key)?.deref();
  }

  set(key: Key, record: Row | undefined): void {
    if (!record) {
      this.references.delete(key);
      return;
    }
    this.references.set(key, new WeakRef(record));
    this.collected.register(record, key);
  }

  keepOnly(keys: ReadonlySet<Key>): void {
    for (const key of this.references.keys()) if (!keys.has(key)) this.references.delete(key);
  }
}
