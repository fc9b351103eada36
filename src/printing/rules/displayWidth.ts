/** Printed from two bytes: everything beyond Latin-1, and the few signs within it that GBK has. */
const WIDE = /[¤§¨°±·×÷\u0100-\uffff]/g;

/** The columns that a text takes on paper. */
export function displayWidth(text: string): number {
  return text.length + (text.match(WIDE)?.length ?? 0);
}

/** Never cuts. */
export function padToDisplayWidth(text: string, width: number): string {
  return text + ' '.repeat(Math.max(0, width - displayWidth(text)));
}

/** The longest beginning that fits. */
export function cutToDisplayWidth(text: string, width: number): string {
  let fitting = text.slice(0, width);
  while (displayWidth(fitting) > width) fitting = fitting.slice(0, -1);
  return fitting;
}
