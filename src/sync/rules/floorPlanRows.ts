/*
 * Turns back-end rows of tables and of the sections they belong to into local records. Both
 * mappings read typed columns through `columnsOf`, so a column of the wrong kind throws and no
 * record comes of that row. The JSON list of decor is handled more gently: it is filtered entry by
 * entry, and `toDecor` drops single values.
 */
import { isRecord } from '@/core/json';
import { columnsOf, entriesOf, isNumber, isText, type Row, textOf } from './columns';
import type { RowMapping } from './rowMapping';

// A table or section that was switched off is neither written nor deleted: it stays as it last was.

const DECOR_KINDS = new Set<unknown>(['wall', 'divider', 'zone', 'text']);

export const TABLE_ROWS: RowMapping<'TableV2'> = {
  table: 'tables',
  type: 'TableV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    // Null or a missing column counts as switched off too. This comes before any column is read,
    // so a row that is off cannot throw over a bad column.
    if (row.table_active !== true) return null;
    // The table number goes through `textOf` instead of a reader, so both 12 and "12" give "12"
    // where `text` would throw on the number.
    const { text, optionalText, optionalNumber } = columnsOf(row);
    return {
      tableId: text('id'),
      quarnTableId: optionalNumber('id_int') ?? null,
      outletId: text('outlet_id', ''),
      titleName: textOf(row.table_number),
      status: 'true',
      sectionId: optionalText('section_id'),
      posX: optionalNumber('pos_x'),
      posY: optionalNumber('pos_y'),
      width: optionalNumber('width'),
      height: optionalNumber('height'),
      shape: optionalText('shape'),
      rotation: optionalNumber('rotation'),
      seats: optionalNumber('seats'),
    };
  },
};

/** Decor is free-form JSON. A value of the wrong kind is left out, so that it does not cost the whole section. */
function toDecor(element: Row) {
  // The one-element array lets `find` apply the type guard: 2 comes back as a number, "thick" as
  // undefined.
  const number = (name: string) => [element[name]].find(isNumber);
  const text = (name: string) => [element[name]].find(isText);
  return {
    decorId: textOf(element.id),
    kind: textOf(element.kind),
    points: entriesOf(element.points).filter(isNumber),
    thickness: number('thickness'),
    x: number('x'),
    y: number('y'),
    width: number('width'),
    height: number('height'),
    rotation: number('rotation'),
    label: text('label'),
    color: text('color'),
    text: text('text'),
    fontSize: number('fontSize'),
  };
}

export const SECTION_ROWS: RowMapping<'TableSectionV2'> = {
  table: 'table_sections',
  type: 'TableSectionV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    if (row.is_active !== true) return null;
    // `layout_json` bypasses the readers: anything but an array gives no decor, and entries that
    // are no records or of an unlisted kind go before `toDecor` sees them.
    const { text, number } = columnsOf(row);
    return {
      sectionId: text('id'),
      outletId: text('outlet_id', ''),
      name: text('name', ''),
      sortOrder: number('sort_order', 0),
      isActive: true,
      decor: entriesOf(row.layout_json)
        .filter(isRecord)
        .filter(({ kind }) => DECOR_KINDS.has(kind))
        .map(toDecor),
    };
  },
};
