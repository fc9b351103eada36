/*
 * Checks that a known layout name wins, and that an empty, unknown or missing one leaves the
 * choice to `TblAutoOnly`.
 */
import { expect, it } from 'vitest';
import { resolveTableLayoutType } from './tableLayout';

it.each([
  [{ TblLayoutType: 'floor_plan', TblAutoOnly: true }, 'floor_plan'],
  [{ TblLayoutType: '', TblAutoOnly: true }, 'auto_table'],
  [{ TblLayoutType: 'grid', TblAutoOnly: false }, 'normal_list'],
  [undefined, 'normal_list'],
])('lays out the tables of %o as %s', (pos, layout) => {
  expect(resolveTableLayoutType(pos)).toBe(layout);
});
