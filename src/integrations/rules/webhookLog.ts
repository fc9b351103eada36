/**
 * Splits a log text at its line breaks, drops blank lines and sets the leading time stamp apart
 * from the rest.
 */
export interface LogLine {
  time: string;
  text: string;
}

const TIME = /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d/;

/** Newest first. */
export function logLinesOf(log: string): LogLine[] {
  return log
    .split(/\r?\n/)
    .filter((line) => line.trim() !== '')
    .map((line) => {
      // A line without a stamp gets an empty time and keeps its whole text, indentation included.
      const time = TIME.exec(line)?.[0] ?? '';
      return { time, text: time ? line.slice(time.length).trim() : line };
    })
    .reverse();
}
