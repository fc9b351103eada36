// Pictures travel as texts: bare Base64, or a data URL.

type ImageMime = 'image/png' | 'image/jpeg' | 'image/webp';

const PREFIX = /^data:image\/([a-z0-9.+-]+);base64,/i;

const MIME_BY_NAME = new Map<string, ImageMime>([
  ['png', 'image/png'],
  ['jpeg', 'image/jpeg'],
  ['jpg', 'image/jpeg'],
  ['webp', 'image/webp'],
]);

export const dataUrlMime = (text: string) => MIME_BY_NAME.get(PREFIX.exec(text)?.[1]?.toLowerCase() ?? '');

export const stripDataUrlPrefix = (text: string) => text.replace(PREFIX, '');

export const toImageDataUrl = (text: string, mime = 'image/png') => `data:${mime};base64,${stripDataUrlPrefix(text)}`;

/** The first twelve bytes, one character each; none when the text is not Base64. */
function signatureOf(text: string): string {
  try {
    return atob(stripDataUrlPrefix(text).trimStart().slice(0, 16));
  } catch {
    return '';
  }
}

/** By what the text says of itself, else by its first bytes. */
export function detectImageMime(text: string): ImageMime | undefined {
  const named = dataUrlMime(text);
  if (named) return named;
  const signature = signatureOf(text);
  if (signature.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  if (signature.startsWith('\xff\xd8')) return 'image/jpeg';
  return /^RIFF.{4}WEBP/s.test(signature) ? 'image/webp' : undefined;
}
