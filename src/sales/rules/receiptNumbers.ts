const SEQUENCE_DIGITS = 7;

/** 1 is "A", 26 "Z", 27 "AA". */
export function outletLetters(outletNumber: number): string {
  if (outletNumber <= 0) return '';
  return outletLetters(Math.floor((outletNumber - 1) / 26)) + String.fromCharCode(65 + ((outletNumber - 1) % 26));
}

/** All that stands before the sequence number: "#B3-". */
export function receiptPrefix(outletNumber: number, posNumber: number, isTest: boolean): string {
  return `${isTest ? 'TEST' : ''}#${outletLetters(outletNumber || 1)}${posNumber}-`;
}

/**
 * A terminal's number by its code: 2 for "POS2". Codes without a number, or with that of an earlier terminal, count on
 * from the highest. `codes` are those of all terminals, oldest first.
 */
export function posNumberOf(code: string, codes: readonly string[]): number {
  const numberIn = (text: string) => Number(/\d+/.exec(text)?.[0] ?? 0);
  const numbers = codes.map(numberIn);
  const unnumbered = codes.filter((_, index) => !numbers[index] || numbers.indexOf(numbers[index]) < index);
  const place = unnumbered.indexOf(code);
  return place < 0 ? numberIn(code) || 1 : Math.max(...numbers) + 1 + place;
}

export function sequenceOf(receiptNo: string | undefined): number {
  return Number.parseInt(receiptNo?.split('-')[1] ?? '', 10) || 0;
}

/** Goes past each of the known numbers, and past the count of bills in case the newest were lost. */
export function nextReceiptNumber(prefix: string, known: readonly (string | undefined)[], billCount: number): string {
  const sequence = Math.max(billCount, ...known.map(sequenceOf)) + 1;
  return prefix + String(sequence).padStart(SEQUENCE_DIGITS, '0');
}
