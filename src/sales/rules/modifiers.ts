import type { TransItemV2 } from '@/core/database';
import { toFiniteNumber } from '@/core/money';

export const MODIFIER_DETAIL_TYPE = 'modifier';

/** Which modifier was chosen and what it cost when the line was made. */
export interface ModifierDetail {
  id: string;
  name: string;
  price: number;
  type: typeof MODIFIER_DETAIL_TYPE;
}

/** A chosen modifier: its name, or a record whose number tells it from others of that name. */
export type ModifierChoice = string | { readonly name?: string; readonly modifierNo?: number };

export function serializeModifierDetail({ id, name, price, type }: ModifierDetail): string {
  return JSON.stringify({ id, name, price, type });
}

export function parseModifierDetail(text: string): ModifierDetail | null {
  try {
    const { id, name, price } = JSON.parse(text);
    if (typeof name !== 'string') return null;
    return { id: typeof id === 'string' ? id : '', name, price: toFiniteNumber(price), type: MODIFIER_DETAIL_TYPE };
  } catch {
    return null;
  }
}

export function parseModifierDetails(details: readonly string[] | null | undefined): ModifierDetail[] {
  return (details ?? []).flatMap((text) => parseModifierDetail(text) ?? []);
}

export function modifierName(choice: ModifierChoice): string {
  return typeof choice === 'string' ? choice : (choice.name ?? '');
}

export function modifierNames(modifiers: readonly ModifierChoice[] | null | undefined): string[] {
  return (modifiers ?? []).map(modifierName).filter((name) => name !== '');
}

/** Each with what it cost when it was chosen. Two of one name may differ in price. */
export function pricedModifiers(line: Pick<TransItemV2, 'modifiers' | 'modifierDetails'>) {
  const details = parseModifierDetails(line.modifierDetails);
  return modifierNames(line.modifiers).map((name) => {
    const place = details.findIndex((detail) => detail.name === name);
    const [detail] = place < 0 ? [] : details.splice(place, 1);
    return { name, price: detail?.price ?? 0 };
  });
}

/** Equal for lists of the same names, whatever their order and repeats. */
export function cartModifiersKey(names: readonly string[] | null | undefined): string {
  return [...new Set(names)].sort().join('\u001f');
}
