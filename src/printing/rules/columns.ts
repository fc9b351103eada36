/*
 * Sets out the rows for the printer SDK as columns of fixed width, with the escapes that switch
 * its type style. Each format hands its columns to formatColumns, which splits, aligns and joins
 * the texts. A format whose texts may go on below also passes the escapes to repeat there, while
 * the first line comes back without any, so those have to be put before it separately.
 */
import { formatColumns } from './columnLayout';
import { figure, quantity } from './paperFormat';

// The rows of the printer SDK, which takes OPOS escapes. A line holds 40 characters, or 20 at double width.

const escapes = (...codes: string[]) => codes.map((code) => `\x1b|${code}`).join('');

/** Every line begins with one of these, and so does its continuation. */
export const OPOS = {
  normal: escapes('!bC', 'cA', '1C'),
  heading: escapes('bC', 'cA', '2C', '0fT'),
  boldTall: escapes('bC', 'cA', '3C'),
  boldWide: escapes('bC', 'cA', '2C'),
  wide: escapes('!bC', 'cA', '2C'),
  kitchenNormal: escapes('lA', '!bC', '1C'),
  kitchenWide: escapes('lA', '!bC', '2C', '0fT'),
  kitchenStatus: escapes('lA', '!bC', 'cA', '2C', '0fT'),
  kitchenTable: escapes('lA', 'bC', '4C', '0fT'),
};

/**
 * The blank after the escapes belongs to the prefix and is not counted in the width of the
 * columns.
 */
const goesOnAs = (prefix: string) => ({ continuation: `\r\n${prefix} ` });
const words = (width: number, overflow: 'cut' | 'break') => ({ width, overflow });

export const formatColumns3x16 = (qty: string, name: string) =>
  formatColumns({ columns: [quantity(3), words(16, 'break')], ...goesOnAs(OPOS.kitchenWide) }, qty, name);

/**
 * A label may use what a short amount leaves over: one of 13 characters beside RM5.00 takes 2 of
 * its 8 columns and stays on one line.
 */
export const formatColumns11x8 = (label: string, amount: string) =>
  formatColumns(
    { columns: [{ ...words(11, 'break'), borrows: true }, figure(8, 'grow')], ...goesOnAs(OPOS.boldWide) },
    label,
    amount,
  );

/**
 * With the two gaps this makes 40. The figures break instead of growing, so the columns stay in
 * line from row to row.
 */
export const formatColumns12x13x13 = (...texts: [name: string, taxable: string, tax: string]) =>
  formatColumns(
    { columns: [words(12, 'break'), figure(13, 'break'), figure(13, 'break')], ...goesOnAs(OPOS.normal) },
    ...texts,
  );

/**
 * Needs no continuation, since a column that cuts leaves nothing for a second line.
 */
export const formatColumns23x16 = (left: string, right: string) =>
  formatColumns({ columns: [words(23, 'cut'), figure(16, 'cut')] }, left, right);

export const formatColumns7x20x11 = (...texts: [string, string, string]) =>
  formatColumns({ columns: [words(7, 'cut'), words(20, 'cut'), { ...words(11, 'cut'), align: 'right' }] }, ...texts);
