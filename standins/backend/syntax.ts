/*
 * Splits and unquotes the list notation used in query texts, refusing unbalanced brackets.
 */
import { restError } from './refusals';

export function unreadable(text: string): Error {
  return restError('PGRST100', `failed to parse "${text}"`);
}

/** Splits at the commas that stand outside brackets and double quotes. */
export function splitList(text: string): string[] {
  const entries = [''];
  let depth = 0;
  for (const [token] of text.matchAll(/"(?:\\.|[^"\\])*"|./gs)) {
    if (token === '(') depth++;
    // A closing bracket too many leaves the depth at -1, which the check after the loop refuses.
    if (token === ')' && --depth < 0) break;
    if (token === ',' && depth === 0) entries.push('');
    else entries[entries.length - 1] += token;
  }
  if (depth !== 0) throw unreadable(text);
  // The text `a,(b,c)` gives `a` and `(b,c)`; an empty text gives no entries, not one empty entry.
  return text ? entries : [];
}

/** The entries of "(a,b,c)". */
export function bracketedList(text: string): string[] {
  if (!text.startsWith('(') || !text.endsWith(')')) throw unreadable(text);
  return splitList(text.slice(1, -1));
}

export function unquote(text: string): string {
  return /^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, '$1') : text;
}
