/** For stored texts: one that is missing or no JSON counts as null. */
export function parseJson(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}

/** An object that is no list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** What stands under these names, one inside the other, in a value of unknown shape. */
export function memberOf(value: unknown, ...path: string[]): unknown {
  return path.reduce(
    (outer, name) => (typeof outer === 'object' && outer ? Reflect.get(outer, name) : undefined),
    value,
  );
}
