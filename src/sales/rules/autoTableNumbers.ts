const PER_LETTER = 100;
const FIRST_LETTER = 'A'.charCodeAt(0);

/** "B12" is 112, "7" is 7, and a name without a number, or with an endless one, is 0. */
export function parseAutoTableNumber(tableName: string): number {
  if (!/^[A-Z]\d{1,3}$/.test(tableName)) {
    const number = Number.parseInt(tableName, 10);
    return Number.isSafeInteger(number) ? number : 0;
  }
  return (tableName.charCodeAt(0) - FIRST_LETTER) * PER_LETTER + Number(tableName.slice(1));
}

/** Past Z100 the letters run out, and the plain number is the only name that reads back. */
export function formatAutoTableName(number: number, isAlphanumeric: boolean): string {
  const letter = Math.floor((number - 1) / PER_LETTER);
  if (!isAlphanumeric || letter >= 26) return String(number);
  return String.fromCharCode(FIRST_LETTER + letter) + (((number - 1) % PER_LETTER) + 1);
}

/** A daily sequence only counts up; otherwise the lowest free number is used again. */
export function nextAutoTableNumber(inUse: ReadonlySet<number>, highestToday: number, isDaily: boolean): number {
  if (isDaily) return Math.max(0, highestToday, ...inUse) + 1;
  let number = 1;
  while (inUse.has(number)) number++;
  return number;
}
