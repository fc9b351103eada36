/** Both lie in the assets folder, where `scripts/invoiceFonts.ts` puts them. */
export const INVOICE_FONT_FILE = 'NotoSansSC-Regular.ttf';
export const INVOICE_SUBSET_FONT_FILE = 'NotoSansSC-Subset.ttf';

export interface FontAssets {
  fontBase64: string;
}
