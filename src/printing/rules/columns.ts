// A receipt line holds 40 characters, or 20 at double width. Continuation lines repeat the printer's OPOS escapes.
const ESC = '\x1b';
const KITCHEN_CONTINUATION = `\r\n${ESC}|lA${ESC}|!bC${ESC}|2C${ESC}|0fT `;
const TOTAL_CONTINUATION = `\r\n${ESC}|bC${ESC}|cA${ESC}|2C `;

const left = (text: string, width: number) => text.slice(0, width).padEnd(width);
const right = (text: string, width: number) => text.slice(0, width).padStart(width);
const withoutBlanks = (text: string) => text.replace(/\s/g, '');

/** A double-width kitchen line; a long name goes on below itself. */
export function formatColumns3x16(quantity: string, name: string): string {
  const line = `${left(quantity, 3)} ${left(name, 16)}`;
  return name.length > 16 ? line + KITCHEN_CONTINUATION + formatColumns3x16('', name.slice(16)) : line;
}

/** A double-width total line; label and amount each go on below themselves. */
export function formatColumns11x8(label: string, amount: string): string {
  const figure = withoutBlanks(amount);
  const line = `${left(label, 11)} ${right(figure, 8)}`;
  const [labelRest, figureRest] = [label.slice(11), figure.slice(8)];
  return labelRest || figureRest ? line + TOTAL_CONTINUATION + formatColumns11x8(labelRest, figureRest) : line;
}

export function formatColumns23x16(label: string, amount: string): string {
  return `${left(label, 23)} ${right(withoutBlanks(amount), 16)}`;
}

export function formatColumns7x20x11(first: string, second: string, third: string): string {
  return `${left(first, 7)} ${left(second, 20)} ${right(third, 11)}`;
}
