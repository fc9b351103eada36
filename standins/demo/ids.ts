import { createHash } from 'node:crypto';

/** The id of a demo row: the same UUID at every start, made from what the row is and what it is called. */
export function demoId(kind: string, name: string): string {
  const hex = createHash('sha256').update(`${kind}:${name}`).digest('hex');
  return hex.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-4$3-8$4-$5');
}
