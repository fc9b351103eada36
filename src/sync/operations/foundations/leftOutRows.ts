import { perTerminal } from '@/core/terminal';

/** By back-end table: the rows that its last whole pull could not use, each in words. */
const leftOutOf = perTerminal(() => new Map<string, readonly string[]>());

type Owner = Parameters<typeof leftOutOf>[0];

export function noteLeftOut(terminal: Owner, table: string, rows: readonly string[]): void {
  leftOutOf(terminal).set(table, rows);
}

export const leftOutRows = (terminal: Owner): string[] => [...leftOutOf(terminal).values()].flat();
