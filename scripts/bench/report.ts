import { databaseFiles } from '@/core/desktop';

export interface Figure {
  name: string;
  ms: number;
  /** The same rows through a plain SQLite, for the database's own figures. */
  plainMs?: number;
  limitMs: number;
}

export const FIGURES_FILE = 'figures.json';
export const TAG_KEY = 'benchmark-tag';

export const rounded = (ms: number) => Math.round(ms * 100) / 100;

/** The first of the times, and of the later ones the middle one and the longest. */
export function summarise([first = 0, ...later]: readonly number[]) {
  later.sort((a, b) => a - b);
  return { first, typical: later[later.length >> 1] ?? first, slowest: later.at(-1) ?? first };
}

/** A page leaves its figures, or its failure, beside the database. */
export async function handOver(figures: Promise<Figure[]>): Promise<void> {
  const bytes = new TextEncoder().encode(JSON.stringify(await figures.catch(String)));
  const draft = databaseFiles.open('draft', true);
  if (draft !== null) databaseFiles.write(draft, [{ offset: 0, bytes }], bytes.length);
  databaseFiles.rename('draft', FIGURES_FILE);
}
