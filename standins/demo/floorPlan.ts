/*
 * Turns hand-written table plans into `table_sections` and `tables` rows for one outlet.
 * `seedFloorPlan` writes a section, then its tables, which point back to it and take their shape,
 * size and seats from their kind. `fillUpTables` counts the rows already there, so where an outlet
 * gets both, it has to run second. Ids are made from section names and table numbers without the
 * outlet, so a name used in two outlets would give both rows the same id.
 */
import type { Records } from '../backend/records';
import type { JsonObject } from '../http';
import { demoId } from './ids';

/**
 * Each entry is spread into a `tables` row as it stands, so the property names here are column
 * names too.
 */
const KINDS = {
  two: { shape: 'round', width: 70, height: 70, seats: 2 },
  four: { shape: 'rect', width: 90, height: 90, seats: 4 },
  six: { shape: 'rect', width: 160, height: 85, seats: 6 },
  family: { shape: 'round', width: 135, height: 135, seats: 8 },
  garden: { shape: 'hexagon', width: 115, height: 115, seats: 6 },
  corner: { shape: 'triangle', width: 130, height: 130, seats: 3 },
  diamond: { shape: 'diamond', width: 120, height: 120, seats: 4 },
  banquet: { shape: 'rect', width: 280, height: 85, seats: 12 },
  stool: { shape: 'round', width: 52, height: 52, seats: 1 },
};

interface Section {
  name: string;
  /**
   * Copied into `layout_json` with an `id` put in front; an element with an `id` of its own would
   * keep that one.
   */
  decor: JsonObject[];
  /** Centres on a plan of 1000 by 800. */
  tables: [name: string, kind: keyof typeof KINDS, x: number, y: number, rotation?: number][];
}

/**
 * The position in the list becomes `sort_order`: Dining Room gets 0, Terrace 1. Renaming a section
 * changes its id and those of its decor, but not the ids of its tables.
 */
export const RESTAURANT_SECTIONS: Section[] = [
  {
    name: 'Dining Room',
    decor: [
      { kind: 'wall', points: [420, 770, 30, 770, 30, 30, 970, 30, 970, 770, 580, 770], thickness: 8 },
      { kind: 'zone', label: 'Kitchen', x: 830, y: 115, width: 250, height: 140, color: '#fed7aa' },
      { kind: 'zone', label: 'Bar', x: 905, y: 420, width: 100, height: 380, color: '#bfdbfe' },
      { kind: 'zone', label: 'Cashier', x: 830, y: 710, width: 250, height: 85, color: '#bbf7d0' },
      { kind: 'divider', points: [200, 70, 200, 730] },
      { kind: 'text', text: 'Entrance', x: 458, y: 755, fontSize: 18, color: '#71717a' },
    ],
    tables: [
      ['1', 'two', 115, 130],
      ['2', 'two', 115, 305],
      ['3', 'two', 115, 480],
      ['4', 'two', 115, 655],
      ['5', 'four', 320, 135],
      ['6', 'four', 540, 135],
      ['7', 'six', 345, 360],
      ['8', 'six', 610, 360],
      ['9', 'family', 345, 595],
      ['10', 'four', 600, 595],
      ['B1', 'stool', 805, 300],
      ['B2', 'stool', 805, 420],
      ['B3', 'stool', 805, 540],
    ],
  },
  {
    name: 'Terrace',
    decor: [
      { kind: 'wall', points: [30, 30, 420, 30], thickness: 8 },
      { kind: 'wall', points: [580, 30, 970, 30], thickness: 8 },
      { kind: 'divider', points: [30, 30, 30, 770, 970, 770, 970, 30] },
      { kind: 'zone', label: 'Herb Garden', x: 500, y: 705, width: 880, height: 80, color: '#bbf7d0' },
      { kind: 'text', text: 'Dining Room', x: 442, y: 20, fontSize: 18, color: '#71717a' },
    ],
    tables: [
      ['T1', 'diamond', 160, 190],
      ['T2', 'two', 420, 320],
      ['T3', 'two', 580, 320],
      ['T4', 'six', 820, 190, 30],
      ['T5', 'garden', 170, 490],
      ['T6', 'banquet', 500, 470],
      ['T7', 'corner', 830, 505],
    ],
  },
];

/** Every POS can be chosen in every outlet, also the one that shows a floor plan. */
export const KIOSK_SECTIONS: Section[] = [
  {
    name: 'Platform',
    decor: [
      { kind: 'zone', label: 'Kiosk', x: 500, y: 130, width: 620, height: 140, color: '#fed7aa' },
      { kind: 'text', text: 'To the trains', x: 440, y: 700, fontSize: 18, color: '#71717a' },
    ],
    tables: [
      ['S1', 'stool', 275, 290],
      ['S2', 'stool', 425, 290],
      ['S3', 'stool', 575, 290],
      ['S4', 'stool', 725, 290],
      ['S5', 'two', 350, 500],
      ['S6', 'two', 650, 500],
    ],
  },
];

export function seedFloorPlan(records: Records, outlet_id: string, sections: readonly Section[]): void {
  for (const [sort_order, { name, decor, tables }] of sections.entries()) {
    const section_id = demoId('section', name);
    // The section's id goes into the hash because the index alone would repeat in the next
    // section. Moving an element within `decor` gives it another id.
    const layout_json = decor.map((element, index) => ({ id: demoId(section_id, String(index)), ...element }));
    records.add('table_sections', { id: section_id, outlet_id, name, sort_order, layout_json });
    // The kind's name is not stored, only what it stands for: table 5 becomes 320, 135, rotation
    // 0, a rect of 90 by 90 with 4 seats.
    records.seed(
      'tables',
      tables.map(([table_number, kind, pos_x, pos_y, rotation = 0]) => ({
        id: demoId('table', table_number),
        outlet_id,
        section_id,
        table_number,
        pos_x,
        pos_y,
        rotation,
        ...KINDS[kind],
      })),
    );
  }
}

/** Adds numbered tables, which stand on no plan, until the outlet has this many. */
export function fillUpTables(records: Records, outlet_id: string, count: number): void {
  // Tables with names such as T1 or B2 count towards the total as well.
  const names = new Set(records.rows('tables', { outlet_id }).map(({ table_number }) => table_number));
  // With the 20 tables of `RESTAURANT_SECTIONS` and a count of 22, numbers 1 to 10 are passed over
  // and 11 and 12 are added. An outlet that already has enough is left as it is.
  for (let number = 1; names.size < count; number++) {
    const table_number = String(number);
    if (!names.has(table_number)) records.add('tables', { id: demoId('table', table_number), outlet_id, table_number });
    // Adding a name that was there leaves the size unchanged, so the loop ends on real tables and
    // not on numbers tried.
    names.add(table_number);
  }
}
