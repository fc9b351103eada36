/** With less, the sheet does not follow a finger smoothly. */
const SHEET_MEMORY = 4 * 2 ** 30;

/** A `totalMemory` of 0 is unknown, and counts as enough. */
export function cartFormFor(isLandscape: boolean, totalMemory: number): 'side' | 'sheet' | 'bar' {
  if (isLandscape) return 'side';
  return totalMemory === 0 || totalMemory >= SHEET_MEMORY ? 'sheet' : 'bar';
}
