const collator = new Intl.Collator(undefined, { sensitivity: 'base' });

/** A text cut into runs of digits and runs of anything else, once for all the comparisons of a sort. */
export interface NaturalKey {
  text: string;
  runs: readonly string[];
}

export const naturalKey = (text: string): NaturalKey => ({ text, runs: text.match(/\d+|\D+/g) ?? [] });

const isNumber = (run: string) => run >= '0' && run < ':';

/** "Tea 2" comes before "Tea 10"; case and accents play no part. */
export function compareNatural(a: NaturalKey, b: NaturalKey): number {
  for (let index = 0; index < Math.max(a.runs.length, b.runs.length); index++) {
    const left = a.runs[index] ?? '';
    const right = b.runs[index] ?? '';
    if (left === right) continue;
    const order = isNumber(left) && isNumber(right) ? Number(left) - Number(right) : collator.compare(left, right);
    if (order) return order;
  }
  return collator.compare(a.text, b.text);
}
