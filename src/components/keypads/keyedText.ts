import { formatMoneyAmount, getMoneySettings } from '@/core/money';

export type NumpadType = 'integer' | 'decimal';

/** What a key does to the text typed so far. */
export type KeyEdit = (text: string) => string;

const AMOUNT_DIGITS = 12;
const QUANTITY = /^\d{0,8}(\.\d{0,4})?$/;

/** By the name that a keyboard gives the key. Nothing for a key that the pad does not have. */
export function editOfKey(key: string, type: NumpadType): KeyEdit | undefined {
  if (/^\d$/.test(key)) return (text) => text + key;
  if (key === 'Backspace') return (text) => text.slice(0, -1);
  if (key === 'Delete') return () => '';
  // Many keyboards have a comma on their number block.
  if (type === 'decimal' && /^[.,]$/.test(key)) return (text) => (text.includes('.') ? text : `${text || '0'}.`);
  return undefined;
}

/** The minor units that typed digits stand for. What is shown and what is charged both come from here. */
export function readKeyedAmount(text: string): number {
  return Number(text.replace(/\D/g, '').replace(/^0+/, '').slice(0, AMOUNT_DIGITS));
}

/** "123456" as "1,234.56", with the company currency's minor digits; nothing typed as "0.00". */
export function formatMinorUnitsInput(text: string): string {
  return formatMoneyAmount(readKeyedAmount(text), getMoneySettings().currency);
}

interface AmountEntry {
  text: string;
  /** No key has been pressed yet. */
  isPreset: boolean;
}

export function presetAmount(amount = 0): AmountEntry {
  return { text: amount > 0 ? String(Math.round(amount)) : '', isPreset: true };
}

/** The first digit replaces a preset. Digits that would not count are not kept, so that a delete always shows. */
export function keyAmount({ text, isPreset }: AmountEntry, edit: KeyEdit): AmountEntry {
  const typed = edit(isPreset && edit(text).length > text.length ? '' : text);
  return { text: typed && String(readKeyedAmount(typed)), isPreset: false };
}

/** Up to eight digits and four decimals; a key that would give more does nothing. */
export function keyQuantity(text: string, edit: KeyEdit): string {
  const typed = edit(text).replace(/^0+(?=\d)/, '');
  return QUANTITY.test(typed) ? typed : text;
}
