/**
 * Declares the signature of subset-font, narrowed to sfnt as the target format.
 */
declare module 'subset-font' {
  export default function subsetFont(
    font: Uint8Array,
    characters: string,
    options: { targetFormat: 'sfnt'; noLayoutClosure?: boolean },
  ): Promise<Uint8Array>;
}
