import type { NamesOf, Properties, Property, Snapshot, Values } from './properties';

export type Key = string | number;

export interface Index<Name extends string = string> {
  readonly on: readonly Name[];
  /** Only records that match are indexed. A query uses the index when it holds the same comparison. */
  readonly where?: string;
  /** Holds a copy of each record, so that those of one value lie on a few pages instead of all over the table. */
  readonly isCovering?: true;
}

/** The records of type `to` whose property `by` equals this record's `from`. Nothing is stored for it. */
export interface Link<Name extends string = string> {
  readonly from: Name;
  readonly to: string;
  readonly by: string;
}

/** Declares which records the back end does not have yet. They outlive a logout, and wait for their account. */
export interface Unsent<Name extends string = string> {
  /** Without it, all of them. */
  readonly where?: string;
  /** Names the account. Records without it belong to the one that is signed in. */
  readonly owner?: Name;
  /** They are nobody's: whoever is signed in sends them. */
  readonly isCommon?: true;
}

export interface RecordType<P extends Properties = Properties, K extends string = string> {
  readonly key: K;
  readonly properties: P;
  readonly indexes: readonly Index[];
  /** Lists whose records are looked up by an element: `ANY barcodes == $0`. */
  readonly indexedLists: readonly string[];
  /** Properties for whose values a running count of the records is kept: `db.tally`. */
  readonly tallied: readonly string[];
  /** What a filter can reach: `transaction.outletId == $0`. */
  readonly links: Readonly<Record<string, Link>>;
  readonly unsent?: Unsent;
}

export function recordType<P extends Properties, K extends NamesOf<P, Property<Key>> & string>(declaration: {
  key: K;
  properties: P;
  indexes?: readonly Index<NoInfer<keyof P & string>>[];
  indexedLists?: readonly NoInfer<keyof P & string>[];
  tallied?: readonly NoInfer<keyof P & string>[];
  links?: Record<string, Link<NoInfer<keyof P & string>>>;
  unsent?: Unsent<NoInfer<keyof P & string>>;
}): RecordType<P, K> {
  return { indexes: [], indexedLists: [], tallied: [], links: {}, ...declaration };
}

/** Record types by name. Embedded types may stand among them; they get no table. */
export type Schema = Readonly<Record<string, RecordType | Property>>;

export type NameIn<S extends Schema> = NamesOf<S, RecordType> & string;
export type PropertiesOf<T> = T extends RecordType<infer P> ? P : never;
export type RecordOf<T> = T extends RecordType<infer P> ? Snapshot<P> : T extends Property<infer Value> ? Value : never;
export type ValuesOf<T> = T extends RecordType<infer P> ? Values<P> : never;
export type KeyNameOf<T> = T extends RecordType<Properties, infer K> ? K : never;
export type KeyOf<T> = T extends RecordType<infer P, infer K> ? P[K]['fallback'] & Key : never;

/** The declaration of a property that a query names. */
export function storedProperty(typeName: string, properties: Properties, name: string): Property {
  const property = Object.hasOwn(properties, name) ? properties[name] : undefined;
  if (!property) throw new Error(`${typeName} has no property "${name}"`);
  if (property.isDetached) throw new Error(`${typeName}.${name} is stored apart and cannot be part of a query`);
  return property;
}
