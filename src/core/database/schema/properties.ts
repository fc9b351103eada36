type Json = string | number | boolean | null | Json[] | { [key: string]: Json };

/** A value of no fixed shape. Readers check what they take from it. */
type Mixed = string | number | boolean | null | Date | readonly Mixed[] | { readonly [key: string]: Mixed | undefined };

type Kind = 'text' | 'int' | 'double' | 'bool' | 'date' | 'list' | 'embedded' | 'mixed';

/** One property of a record type. `Value` is what a reader gets, `Input` what a writer may give. */
export interface Property<Value = unknown, Input = unknown> {
  readonly kind: Kind;
  /** Stands in where no value was ever stored: for a property that a writer omits or that a release adds. */
  readonly fallback: Value;
  readonly isOptional?: true;
  readonly mayOmit?: true;
  /** Makes the value of a new record, which keeps it for life. */
  readonly generate?: () => Value;
  readonly isDetached?: true;
  readonly isSealed?: true;
  /** The name under which earlier releases stored it. */
  readonly renamedFrom?: string;
  readonly element?: Property;
  readonly properties?: Properties;
  /** Checks the value, whatever its static type, and gives the form in which it is stored. */
  encode(input: Input): Json;
  decode(stored: Json): Value;
}

export type Properties = Readonly<Record<string, Property>>;

type MayOmit = { readonly mayOmit: true };
type Detached = { readonly isDetached: true };
type Flatten<T> = { [K in keyof T]: T[K] } & {};
export type NamesOf<P, Trait> = { [K in keyof P]: P[K] extends Trait ? K : never }[keyof P];
export type DetachedName<P> = NamesOf<P, Detached> & string;
type InputOf<P> = P extends { encode(input: infer Input): Json } ? Input : never;

export type Snapshot<P extends Properties> = Flatten<{
  readonly [K in Exclude<keyof P, DetachedName<P>>]: P[K]['fallback'];
}>;

export type Values<P extends Properties> = Flatten<
  { [K in Exclude<keyof P, NamesOf<P, MayOmit>>]: InputOf<P[K]> } & { [K in NamesOf<P, MayOmit>]?: InputOf<P[K]> }
>;

/** The value itself stays out of the message: it may be a secret, and the message ends in the log. */
function refuse(expected: string): never {
  throw new TypeError(`must be ${expected}`);
}

/** Encodes a value, naming the place in the error of one that does not fit. */
export function encodeAt(place: string, property: Property, input: unknown): Json {
  try {
    return property.encode(input === undefined && property.mayOmit ? property.fallback : input);
  } catch (error) {
    throw error instanceof TypeError ? new TypeError(`${place} ${error.message}`) : error;
  }
}

export function decodeOrFallback(property: Property, stored: Json | undefined): unknown {
  if (stored === null && property.isOptional) return null;
  return stored === null || stored === undefined ? property.fallback : property.decode(stored);
}

/** Half of a character, as left by cutting a text in the middle of an emoji. Neither the file nor the back end takes it. */
const LONE_SURROGATE = /[\uD800-\uDBFF](?![\uDC00-\uDFFF])|(?<![\uD800-\uDBFF])[\uDC00-\uDFFF]/g;

export const text: Property<string, string> = {
  kind: 'text',
  fallback: '',
  encode: (input) => (typeof input === 'string' ? input.replace(LONE_SURROGATE, '\uFFFD') : refuse('a text')),
  decode: String,
};

/** A text that this program compares with known words. What another one wrote is kept and read as it stands. */
export const oneOf = <Word extends string>() => text as Property<Word, Word>;

/** Kept as the text that was written, so that it goes back on the wire exactly as it came. */
export const uuid = text;

export const int: Property<number, number> = {
  kind: 'int',
  fallback: 0,
  encode: (input) => (Number.isSafeInteger(input) ? input + 0 : refuse('a whole number')),
  decode: Number,
};

export const double: Property<number, number> = {
  kind: 'double',
  fallback: 0,
  encode: (input) => (Number.isFinite(input) ? input + 0 : refuse('a finite number')),
  decode: Number,
};

export const bool: Property<boolean, boolean> = {
  kind: 'bool',
  fallback: false,
  encode: (input) => (typeof input === 'boolean' ? Number(input) : refuse('true or false')),
  decode: Boolean,
};

export const date: Property<Date, Date> = {
  kind: 'date',
  fallback: new Date(0),
  encode: (input) => (input instanceof Date && !Number.isNaN(input.getTime()) ? input.getTime() : refuse('a date')),
  decode: (stored) => new Date(Number(stored)),
};

/** 24 hexadecimal digits. */
export function newObjectId(): string {
  return Array.from(crypto.getRandomValues(new Uint32Array(3)), (word) => word.toString(16).padStart(8, '0')).join('');
}

export const objectId: Property<string, string> & MayOmit = { ...text, mayOmit: true, generate: newObjectId };

// A date is stored as {"$date": ms}; a key that itself begins with "$" gets a second one.
function encodeMixed(input: Mixed): Json {
  if (input instanceof Date) return { $date: date.encode(input) };
  if (Array.isArray(input)) return input.map((entry) => encodeMixed(entry ?? null));
  if (typeof input === 'number') return double.encode(input);
  if (input === null || typeof input === 'string' || typeof input === 'boolean') return input;
  if (typeof input !== 'object') return refuse('plain data');
  const entries = Object.entries(input).filter(([, value]) => value !== undefined);
  entries.sort(([a], [b]) => (a < b ? -1 : 1));
  return Object.fromEntries(
    entries.map(([key, value]) => [key.startsWith('$') ? `$${key}` : key, encodeMixed(value ?? null)]),
  );
}

function decodeMixed(stored: Json): Mixed {
  if (stored === null || typeof stored !== 'object') return stored;
  if (Array.isArray(stored)) return Object.freeze(stored.map(decodeMixed));
  if (stored.$date !== undefined) return date.decode(stored.$date);
  const entries = Object.entries(stored).map(([key, value]) => [key.replace(/^\$/, ''), decodeMixed(value)]);
  return Object.freeze(Object.fromEntries(entries));
}

export const mixed: Property<Mixed, Mixed> = {
  kind: 'mixed',
  fallback: null,
  encode: encodeMixed,
  decode: decodeMixed,
};

export function withDefault<Value, Input>(
  property: Property<Value, Input>,
  fallback: NoInfer<Value>,
): Property<Value, Input> & MayOmit {
  return { ...property, fallback, mayOmit: true };
}

export function optional<Value, Input>(
  property: Property<Value, Input>,
  fallback: NoInfer<Value> | null = null,
): Property<Value | null, Input | null> & MayOmit {
  const encode = (input: Input | null) => (input === null ? null : property.encode(input));
  return { ...property, fallback, encode, isOptional: true, mayOmit: true };
}

const EMPTY_LIST = Object.freeze([]);

export function listOf<Value, Input>(
  element: Property<Value, Input>,
): Property<readonly Value[], readonly Input[]> & MayOmit {
  return {
    kind: 'list',
    element,
    fallback: EMPTY_LIST,
    mayOmit: true,
    encode: (input) =>
      Array.isArray(input) ? input.map((entry, index) => encodeAt(`[${index}]`, element, entry)) : refuse('a list'),
    decode: (stored) =>
      Array.isArray(stored) && stored.length > 0
        ? Object.freeze(stored.map((entry) => decodeOrFallback(element, entry) as Value))
        : EMPTY_LIST,
  };
}

/**
 * Carries the stored values over from the property's earlier name.
 * @public
 */
export function renamedFrom<P extends Property>(earlierName: string, property: P): P {
  return { ...property, renamedFrom: earlierName };
}

/** A record without a key, which lives in a list of its owner. */
export function embedded<P extends Properties>(properties: P): Property<Snapshot<P>, Values<P>> {
  const entries = Object.entries(properties);
  const decode = (stored: Json) => {
    const members: Record<string, Json> = Object(stored);
    const record: Record<string, unknown> = {};
    for (const [name, property] of entries) {
      const storedAs = Object.hasOwn(members, name) ? name : (property.renamedFrom ?? name);
      record[name] = decodeOrFallback(property, members[storedAs]);
    }
    return Object.freeze(record) as Snapshot<P>;
  };
  const encode = (input: Record<string, unknown>) => {
    if (typeof input !== 'object' || input === null) return refuse('a record');
    const stored: Record<string, Json> = {};
    for (const [name, property] of entries) stored[name] = encodeAt(name, property, input[name]);
    return stored;
  };
  return { kind: 'embedded', properties, fallback: decode({}), encode, decode };
}

/** Written with its record but stored apart and no part of the snapshot: only `read` loads it. */
export function detached<P extends Property<string | null>>(property: P): P & Detached {
  return { ...property, isDetached: true };
}

/** A detached text that reaches the disk only sealed. */
export function sealed<P extends Property<string | null>>(property: P): P & Detached {
  return { ...detached(property), isSealed: true };
}
