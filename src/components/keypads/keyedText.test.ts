/*
 * Checks the rules for keyed amounts and quantities by playing strings of keys through the same
 * edits that the pad makes. Amounts are typed as minor units and compared both as shown and as
 * charged; quantities are compared as text.
 */
import { expect, it, onTestFinished } from 'vitest';
import { getMoneySettings, moneySettingsFor, setMoneySettings } from '@/core/money';
import { editOfKey, formatMinorUnitsInput, keyAmount, keyQuantity, presetAmount, readKeyedAmount } from './keyedText';

/**
 * Short signs for the two editing keys, so that a whole sequence fits in one string.
 */
const NAMES: Record<string, string> = { '<': 'Backspace', C: 'Delete' };
const edits = (keys: string) => [...keys].map((key) => editOfKey(NAMES[key] ?? key, 'decimal')!);

it.each([
  [0, '', '0.00', 0],
  [0, '0000000000012345', '123.45', 12345],
  [0, '1234567890123', '1,234,567,890.12', 123456789012],
  [0, '1234567890123<', '123,456,789.01', 12345678901],
  [0, '12C7', '0.07', 7],
  [1250, '', '12.50', 1250],
  [1250, '75', '0.75', 75],
  [1250, '<9', '12.59', 1259],
  [1250, 'C', '0.00', 0],
])('on a preset of %i, the keys "%s" show %s and charge %i', (preset, keys, shown, charged) => {
  // A first digit replaces a preset, while Backspace edits it: on 1250, "75" leaves 75, but "<9"
  // goes through 125 to 1259. Twelve digits are kept, leading zeros not counted.
  const { text } = edits(keys).reduce(keyAmount, presetAmount(preset));
  expect([formatMinorUnitsInput(text), readKeyedAmount(text)]).toEqual([shown, charged]);
});

it.each([
  ['IDR', '1,234,567'],
  ['KWD', '1,234.567'],
])('shows the minor digits of %s', (currency, shown) => {
  const before = getMoneySettings();
  // The money settings are shared, so they are put back even when the check fails.
  onTestFinished(() => setMoneySettings(before));
  setMoneySettings(moneySettingsFor(currency, 'en'));
  expect(formatMinorUnitsInput('01234567')).toBe(shown);
});

it.each([
  ['.5', '0.5'],
  ['1.2.5', '1.25'],
  ['1,5', '1.5'],
  ['007', '7'],
  ['123456789.12345', '12345678.1234'],
  ['1.5C', ''],
])('reads the keys "%s" as the quantity "%s"', (keys, text) => {
  // Of "123456789.12345" eight digits stay before the point and four after it; a second point is
  // ignored, and a comma counts as a point.
  expect(edits(keys).reduce(keyQuantity, '')).toBe(text);
});
