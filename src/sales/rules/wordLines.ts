/** "2 × Tea, 1 × Cake" */
export function wordLines(lines: readonly { qty: number; titleName: string }[]): string {
  // An empty list gives an empty text, without a separator.
  return lines.map(({ qty, titleName }) => `${qty} × ${titleName}`).join(', ');
}
