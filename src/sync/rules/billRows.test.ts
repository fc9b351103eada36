/*
 * Checks the rows that bills and lines are uploaded as, together with their counterparts that turn
 * pulled rows back into records. Single cases pin down columns that are left out, converted or
 * worked out. The last tests fill a whole bill and a whole line from the database schema, send
 * them through both directions and compare, so that a property added to the schema but not to the
 * rows makes them fail.
 */
import { openTestDatabase, sampleBill, sampleLine } from '@tests/support/database';
import { describe, expect, it } from 'vitest';
import { APP_OBJECT_TYPES, type TransactionV2, type TransItemV2 } from '@/core/database';
import type { Property } from '@/core/database/schema/properties';
import type { RecordType } from '@/core/database/schema/recordType';
import { toTransactionRow, toTransItemRow } from './billRows';
import { setLocalData_transactions, setLocalData_transItems } from './pulledBillRows';

/**
 * Handed to the pulling functions as the present time, which becomes the end of a bill whose row
 * has no completed_at.
 */
const NOW = new Date('2026-03-10T12:00:00Z');
const CREATED = { created_at: '2026-03-02T12:00:00.123456+00:00' };

describe('uploaded rows', () => {
  it('leave out the columns that a bill or line has no value for', async () => {
    const db = await openTestDatabase();
    const bill = db.write((tx) => tx.create('TransactionV2', sampleBill({ voucherDiscBeforeTax: 0 })));
    const line = db.write((tx) => tx.create('TransItemV2', sampleLine({ voucherDiscAmount: 0 })));
    // Names are compared and not values, so a column sent as null or 0 would fail here too.
    const columns = [...Object.keys(toTransactionRow(bill, '')), ...Object.keys(toTransItemRow(line, '', 'outlet'))];
    expect(columns.filter((name) => /^(pos_id|voucher_)/.test(name))).toEqual([]);
  });

  // A table's id goes to custom_table_id or table_id, depending on isAutoTable, and the other is
  // null. The stored text '""' is JSON for an empty text: grab_details keeps that, while the
  // gateway's reply turns it into null. '<html>' is no JSON and goes unchanged.
  it.each([
    [
      { isAutoTable: true, tableId: 'T9' },
      { table_id: null, custom_table_id: 'T9' },
    ],
    [{ billDiscFeat: 2 }, { billDiscType: 'Percentage', table_id: 'table-1', custom_table_id: null }],
    [
      { grabDetails: '""', paymentGatewayRawResponse: '""' },
      { grab_details: '', paymentGateway_rawResponse: null },
    ],
    [{ paymentGatewayRawResponse: '<html>' }, { paymentGateway_rawResponse: '<html>' }],
  ])('%j goes as %j', async (values, columns) => {
    const db = await openTestDatabase();
    const bill = db.write((tx) => tx.create('TransactionV2', sampleBill(values)));
    expect(toTransactionRow(bill, 'owner')).toMatchObject({ ...columns, owned_user_id: 'owner' });
  });
});

describe('pulled rows', () => {
  // The number comes from the table's name unless a joined `tables` row has one: 40 wins over the
  // name "7". A name without digits gives 0, and no name gives 1.
  it.each([
    [{ table_number: 'B12' }, 112],
    [{ table_number: 'Bar' }, 0],
    [{ table_number: null }, 1],
    [{ table_number: '7', tables: { id_int: 40 } }, 40],
  ])('%j is table %i', (columns, quarnTableId) => {
    const row = { transaction_id: 'bill', status: 'Unpaid', ...CREATED, ...columns };
    expect(setLocalData_transactions(row, NOW)).toMatchObject({ quarnTableId, endDatetime: NOW });
  });

  // The modifiers' amount is for one unit: 2300 / 2 - 1000 = 150, and 575 / 0.5 - 1000 = 150. It
  // may be negative, as 1800 / 2 - 1000 = -100. A quantity of 0, a missing subtotal or no
  // modifiers at all give 0, the last even though 1150 is more than the price.
  it.each([
    [{ modifiers: ['Egg'], quantity: 2, subtotal_amount: 2300 }, 150],
    [{ modifiers: ['Egg'], quantity: 0.5, subtotal_amount: 575 }, 150],
    [{ modifiers: ['Egg'], quantity: 0, subtotal_amount: 0 }, 0],
    [{ modifiers: ['No Onion', null, 7], quantity: 2, subtotal_amount: 1800 }, -100],
    [{ modifiers: ['Egg'], quantity: 2 }, 0],
    [{ modifiers: null, quantity: 1, subtotal_amount: 1150 }, 0],
  ])('a line at 1000 with %j has modifiers of %i', (columns, modifiersSubtotal) => {
    // Also covers a numeric id, which has to come out as text, and a null isDiscountable, which
    // has to count as true.
    const row = { id: 7, transaction_id: 'bill', item_price: 1000, isDiscountable: null, ...CREATED, ...columns };
    const expected = { id: '7', status: 'Unpaid', isDiscountable: true, modifiersSubtotal };
    expect(setLocalData_transItems(row, NOW)).toMatchObject(expected);
  });

  it('keep a status that only another program knows, and take it back as it came', async () => {
    const db = await openTestDatabase();
    const row = { id: 'line', transaction_id: 'bill', status: 'On hold', ...CREATED };
    // Stored in the database in between, so that the unknown status has to survive that step as
    // well.
    const bill = db.write((tx) => tx.create('TransactionV2', setLocalData_transactions(row, NOW)));
    const line = db.write((tx) => tx.create('TransItemV2', setLocalData_transItems(row, NOW)));
    expect([toTransactionRow(bill, ''), toTransItemRow(line, '', '')]).toMatchObject([
      { status: 'On hold' },
      { status: 'On hold' },
    ]);
  });
});

/** Another value than the default, so that one that is lost on the way shows. */
function filled(name: string, { kind, element, properties }: Property, index: number): unknown {
  if (kind === 'bool') return true;
  // The remainder keeps the day between 1 and 28: index 30 gives 3 March.
  if (kind === 'date') return new Date(Date.UTC(2026, 2, 1 + (index % 28)));
  if (kind === 'list') return element ? [filled(name, element, index)] : [];
  // Texts are JSON themselves, since some columns are parsed on the way out. Numbers start at 1,
  // because 0 is a default and leaves some columns out.
  if (kind !== 'embedded') return kind === 'text' ? JSON.stringify(name) : index + 1;
  return Object.fromEntries(
    Object.entries(properties ?? {}).map(([part, value]) => [part, filled(part, value, index)]),
  );
}

const filledRecord = ({ properties }: RecordType) =>
  Object.fromEntries(
    Object.entries(properties).map(([name, property], index) => [name, filled(name, property, index)]),
  );

/**
 * The status is set by hand, as the filler would give it its own name in quotes.
 */
const bill = {
  ...filledRecord(APP_OBJECT_TYPES.TransactionV2),
  isAutoTable: false,
  status: 'Paid',
} as never as TransactionV2;
const line = { ...filledRecord(APP_OBJECT_TYPES.TransItemV2), status: 'Paid' } as never as TransItemV2;

/**
 * Names the properties of `sent` that differ in `pulled` or are missing there. Comparing as JSON
 * makes two dates equal when they are the same moment.
 */
const lost = (sent: object, pulled: object) =>
  Object.entries(sent).flatMap(([name, value]) =>
    JSON.stringify(value) === JSON.stringify(Reflect.get(pulled, name)) ? [] : name,
  );

it('keeps the value of each column that an older back end lacks', () => {
  const row = toTransactionRow(bill, '');
  const whole = setLocalData_transactions(row, NOW, bill);
  // Each round drops one column and passes the stored bill as the third argument. The result has
  // to equal that of the whole row, so the missing value must come from the stored bill.
  for (const column of Object.keys(row)) {
    const older = Object.fromEntries(Object.entries(row).filter(([name]) => name !== column));
    expect(lost(whole, setLocalData_transactions(older, NOW, bill)), column).toEqual([]);
  }
  const { remarks, ...older } = toTransItemRow(line, '', '');
  expect(setLocalData_transItems(older, NOW, line).noteRemarks).toBe(remarks);
});

// No stored record is passed here, so whatever has no column shows up as lost. The names come in
// the order of the schema's properties, and the lists have to follow it.
it('brings back from the back end all but what concerns this terminal alone', () => {
  // A new property that others need stands in `toTransactionRow` or `toTransItemRow`, and in its counterpart.
  expect(lost(bill, setLocalData_transactions(toTransactionRow(bill, ''), NOW))).toEqual([
    ...['_id', 'quarnTableId', 'memberId', 'requestedVouchers', 'known', 'offered', 'isTest', 'gatewayAttempt'],
    ...['awaitsLineSearch', 'wasClosedHere', 'wasVoidedPaid', 'wasSoldHere', 'hasLinkOut'],
  ]);
  // modifiersSubtotal is among them because no column carries it: pulling works it out anew from
  // price, quantity and subtotal.
  expect(lost(line, setLocalData_transItems(toTransItemRow(line, '', ''), NOW))).toEqual([
    ...['_id', 'desc', 'categoryId', 'categoryNo', 'modifierDetails', 'modifiersSubtotal', 'voucherDiscAmount'],
    ...['known', 'offered', 'isTest', 'kitchenLineId', 'splitFromId', 'kitchenSentAt', 'isUnchecked'],
  ]);
});
