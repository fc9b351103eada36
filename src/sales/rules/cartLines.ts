import { sumBy } from '@/core/numbers';
import type { CartLine } from '@/core/store';
import { cartModifiersKey, type ModifierDetail, parseModifierDetails, serializeModifierDetail } from './modifiers';

export function modifierFields(details: readonly ModifierDetail[]) {
  return {
    modifiers: details.map(({ name }) => name),
    modifierDetails: details.map(serializeModifierDetail),
    modifiersSubtotal: sumBy(details, ({ price }) => price),
  };
}

/** Two modifiers may share a name and differ in price. */
const modifierIdsKey = (line: CartLine) =>
  cartModifiersKey(parseModifierDetails(line.modifierDetails).map((m) => m.id));

const mergeKey = (line: CartLine) =>
  JSON.stringify([
    [line.itemId, line.price, line.noteRemarks, line.salesCategoryId, line.itemDiscFeat, line.itemDiscParam],
    [cartModifiersKey(line.modifiers), modifierIdsKey(line)],
  ]);

/** The first other line that is the same order but for its quantity. */
export function findEqualLine(cart: readonly CartLine[], line: CartLine): CartLine | undefined {
  const key = mergeKey(line);
  return cart.find((other) => other.id !== line.id && other.itemId === line.itemId && mergeKey(other) === key);
}
