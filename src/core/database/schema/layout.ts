import type { SqlValue } from '../engine/connection';
import { decodeOrFallback, encodeAt, type Property } from './properties';
import type { Index } from './recordType';

// A type is a table with a column for each property. `_row` numbers its records in order of creation.
// A detached property and an indexed list each have a side table (owner, value), whose owner is that number.

export const quoted = (name: string) => `"${name}"`;

export const sideTable = (typeName: string, propertyName: string) => quoted(`${typeName}.${propertyName}`);

/** How many records hold each value of the property: (value, records). */
export const tallyName = (typeName: string, propertyName: string) => `${typeName} by ${propertyName}`;

export function indexName(typeName: string, { on, where }: Index): string {
  return `${typeName}(${on.join(', ')})${where ? ` where ${where}` : ''}`;
}

export function sqlLiteral(value: SqlValue): string {
  return typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : String(value);
}

export const isStoredAsJson = ({ kind }: Property) => kind === 'list' || kind === 'embedded' || kind === 'mixed';

export function toColumn(place: string, property: Property, input: unknown): SqlValue {
  const stored = encodeAt(place, property, input);
  if (stored === null) return null;
  const isPlain = (typeof stored === 'string' || typeof stored === 'number') && !isStoredAsJson(property);
  return isPlain ? stored : JSON.stringify(stored);
}

export function fromColumn(property: Property, column: SqlValue | undefined): unknown {
  return decodeOrFallback(
    property,
    typeof column === 'string' && isStoredAsJson(property) ? JSON.parse(column) : column,
  );
}
