/*
 * Describes how an outlet's tables are laid out in sections. Tables and sections are records with
 * keys of their own, matched by `sectionId`, while decor elements have no key and are stored
 * inside their section's `decor` list.
 */
import { bool, double, embedded, int, listOf, objectId, optional, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

/**
 * Section, position, size and seats are optional, so readers must cope with a table that has none
 * of them.
 */
export const TableV2 = recordType({
  key: 'tableId',
  properties: {
    _id: objectId,
    quarnTableId: optional(int),
    outletId: text,
    tableId: text,
    titleName: text,
    status: text,
    sectionId: optional(text),
    posX: optional(double),
    posY: optional(double),
    width: optional(double),
    height: optional(double),
    shape: optional(text),
    rotation: optional(double),
    seats: optional(int),
  },
});
export type TableV2 = RecordOf<typeof TableV2>;

/** A zone, wall, divider or text under the tables of a section. */
export const DecorElementV2 = embedded({
  decorId: text,
  kind: text,
  /** x0, y0, x1, y1, … */
  points: listOf(double),
  thickness: optional(double),
  x: optional(double),
  y: optional(double),
  width: optional(double),
  height: optional(double),
  rotation: optional(double),
  label: optional(text),
  color: optional(text),
  text: optional(text),
  fontSize: optional(double),
});
export type DecorElementV2 = RecordOf<typeof DecorElementV2>;

/**
 * A section created without `sortOrder` and `isActive` gets 0 and true.
 */
export const TableSectionV2 = recordType({
  key: 'sectionId',
  properties: {
    _id: objectId,
    sectionId: text,
    outletId: text,
    name: text,
    sortOrder: withDefault(int, 0),
    isActive: withDefault(bool, true),
    decor: listOf(DecorElementV2),
  },
});
export type TableSectionV2 = RecordOf<typeof TableSectionV2>;
