export interface ItemImageData {
  /** Base64, without line breaks. */
  data: string;
  extension: string;
}

const ITEM_IMAGE_EXTENSIONS = new Map(
  Object.entries({ png: 'png', jpeg: 'jpg', jpg: 'jpg', webp: 'webp', gif: 'gif', bmp: 'bmp' }),
);
const DATA_URI_START = 'data:image/';
const DATA_URI_HEAD = /^data:image\/([a-z\d.+-]+);base64,/i;
const NOT_BASE64 = /[^A-Za-z\d+/\r\n]/;

/** An address is none: its colon gives it away. */
export function looksLikeBase64Image(text: string): boolean {
  const trimmed = text.trim();
  if (trimmed.startsWith(DATA_URI_START)) return true;
  const padding = trimmed.endsWith('==') ? 2 : Number(trimmed.endsWith('='));
  return trimmed.length > padding && !NOT_BASE64.test(trimmed.slice(0, trimmed.length - padding));
}

export function toImageDataUri(text: string): string {
  const trimmed = text.trim();
  return !trimmed || trimmed.startsWith(DATA_URI_START) ? trimmed : `data:image/png;base64,${trimmed}`;
}

export function parseItemImageData(text: string): ItemImageData | undefined {
  if (!looksLikeBase64Image(text)) return undefined;
  const uri = text.trim();
  const [head = '', subtype = ''] = DATA_URI_HEAD.exec(uri) ?? [];
  if (!head && uri.startsWith(DATA_URI_START)) return undefined;
  const data = uri.slice(head.length).replaceAll('\n', '').replaceAll('\r', '');
  return data ? { data, extension: ITEM_IMAGE_EXTENSIONS.get(subtype.toLowerCase()) ?? 'png' } : undefined;
}

export const toSafeItemImageId = (itemId: string) => itemId.replace(/[^\w-]/g, '_');

/** From the picture's fingerprint, so that a later start finds the file without reading the picture. It has no "-". */
export const itemImageFileSuffix = (fingerprint: string) => fingerprint.replace(/[^a-z\d]/gi, '').slice(0, 24);

/** The safe id that a file's name begins with. */
export const itemPartOf = (fileName: string) => fileName.slice(0, Math.max(0, fileName.lastIndexOf('-')));
