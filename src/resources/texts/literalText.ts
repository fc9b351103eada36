/** The characters that open a placeholder or a reference to another text, as values that every lookup knows. */
export const LITERAL_CHARACTERS = { literalBrace: '{', literalDollar: '$' };

/** Makes words from outside safe to build into a text: they read as typed, whatever they hold. */
export function literalText(words: string): string {
  return words.replace(/[{$]/g, (character) => (character === '{' ? '{{literalBrace}}' : '{{literalDollar}}'));
}
