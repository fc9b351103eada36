import { decodeOrFallback, encodeAt, type Property } from './schema/properties';
import type { RecordType } from './schema/recordType';
import type { Row } from './snapshots';

const columnsOf = ({ properties }: RecordType) =>
  Object.entries(properties).filter(([, property]) => !property.isDetached);

/** A record as one text, to be kept outside its table. */
export function packRecord(type: RecordType, record: Row): string {
  return JSON.stringify(
    Object.fromEntries(columnsOf(type).map(([name, property]) => [name, encodeAt(name, property, record[name])])),
  );
}

function unpackValue(property: Property, stored: Parameters<typeof decodeOrFallback>[1]): unknown {
  const value = decodeOrFallback(property, stored);
  try {
    property.encode(value);
    return value;
  } catch {
    return property.fallback;
  }
}

/** The values of a new record. What a later release declares, or declares otherwise, gets its default. */
export function unpackRecord(type: RecordType, packed: string): Row {
  const stored = JSON.parse(packed);
  return Object.fromEntries(columnsOf(type).map(([name, property]) => [name, unpackValue(property, stored[name])]));
}
