export const sumBy = <Entry>(entries: readonly Entry[], numberOf: (entry: Entry) => number) =>
  entries.reduce((total, entry) => total + numberOf(entry), 0);

export const sum = (numbers: readonly number[]) => sumBy(numbers, (number) => number);

/** Where the limits cross, the lower one holds. */
export const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));
