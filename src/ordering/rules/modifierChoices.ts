import type { ModifierV2 } from '@/core/database';
import { isChinese } from '@/resources/texts';
import { parseModifierDetails } from '@/sales/rules/modifiers';

/** Names are not unique, so the number decides. Only a modifier that has left the catalogue has none. */
export interface ChosenModifier {
  name: string;
  modifierNo?: number;
}

type Modifier = Pick<ModifierV2, 'id' | 'modifierNo' | 'modifierName'>;

/** An item with links offers only their modifiers; one without offers all. */
export function offeredModifiers<M extends Modifier>(all: readonly M[], linkedIds: readonly string[]): readonly M[] {
  return linkedIds.length === 0 ? all : all.filter(({ id }) => id && linkedIds.includes(id));
}

export function isChosen(chosen: readonly ChosenModifier[], { modifierNo }: Modifier): boolean {
  return chosen.some((choice) => choice.modifierNo === modifierNo);
}

/** The choices keep the order in which they were made. */
export function toggleModifier(chosen: readonly ChosenModifier[], modifier: Modifier): ChosenModifier[] {
  const { modifierNo, modifierName: name } = modifier;
  if (isChosen(chosen, modifier)) return chosen.filter((choice) => choice.modifierNo !== modifierNo);
  return [...chosen, { name, modifierNo }];
}

/** What a line holds, as choices: found by the id that its details keep, else by name. */
export function modifiersOfLine(
  line: { modifiers: readonly string[]; modifierDetails: readonly string[] },
  all: readonly Modifier[],
): ChosenModifier[] {
  const details = parseModifierDetails(line.modifierDetails);
  return line.modifiers.map((name, index) => {
    const id = details[index]?.name === name && details[index].id;
    const modifier = all.find((m) => id && m.id === id) ?? all.find((m) => m.modifierName === name);
    return { name, modifierNo: modifier?.modifierNo };
  });
}

export function modifierLabel(modifier: Pick<ModifierV2, 'modifierName' | 'modifierName_CN'>, language: string) {
  return (isChinese(language) && modifier.modifierName_CN.trim()) || modifier.modifierName;
}
