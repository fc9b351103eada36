import { expect, it } from 'vitest';
import type { Properties, Property } from '../schema/properties';
import { APP_OBJECT_TYPES } from './index';

/** What a release has stored, one property a line. A line goes only when nobody needs its values any more. */
const STORED = './storedProperties.txt';

const kindOf = (property: Property): string =>
  property.element ? `list of ${kindOf(property.element)}` : `${property.kind}${property.isDetached ? ', apart' : ''}`;

/** The lines of a type and of the records in its lists, under their present names or the earlier ones. */
function linesOf(
  place: string,
  properties: Properties,
  nameOf: (name: string, property: Property) => string,
): string[] {
  return Object.entries(properties).flatMap(([name, property]) => {
    const at = `${place}.${nameOf(name, property)}`;
    return [`${at}: ${kindOf(property)}`, ...linesOf(at, property.element?.properties ?? {}, nameOf)];
  });
}

const allLines = (nameOf: (name: string, property: Property) => string) =>
  Object.entries(APP_OBJECT_TYPES).flatMap(([typeName, type]) => linesOf(typeName, type.properties ?? {}, nameOf));

it('finds all that earlier releases have stored', async () => {
  const { default: stored } = await import(`${STORED}?raw`);
  const present = allLines((name) => name);
  const readable = new Set([...present, ...allLines((name, { renamedFrom }) => renamedFrom ?? name)]);
  const lost = stored.split('\n').filter((line: string) => line && !readable.has(line));
  // For a new name there is `renamedFrom`. Values of another kind are not converted: such a property needs a new name.
  expect(lost).toEqual([]);
  // `npx vitest run carriedOver -u` adds the new ones.
  const all = new Set([...stored.split('\n').filter(Boolean), ...present]);
  await expect(`${[...all].sort().join('\n')}\n`).toMatchFileSnapshot(STORED);
});
