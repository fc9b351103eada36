import { fetchBlob } from '@/core/desktop';
import { detectImageMime, toImageDataUrl } from '../rules/imageTexts';

const TIMEOUT_MS = 15_000;

/** A logo as a data URL: the stored picture, else the one at the address, else nothing. */
export async function resolveLogoDataUrl(logo: {
  base64?: string | null;
  url?: string | null;
}): Promise<string | undefined> {
  const [base64, url] = [logo.base64?.trim(), logo.url?.trim()];
  if (base64) return toImageDataUrl(base64, detectImageMime(base64));
  if (!url) return undefined;
  try {
    const reply = await fetchBlob({ timeout: TIMEOUT_MS }, 'GET', url);
    const { status, headers } = reply.info();
    if (status >= 400) throw new Error(`The server answered ${status}`);
    return toImageDataUrl(reply.base64(), headers['content-type']?.split(';')[0]?.toLowerCase());
  } catch (error) {
    console.warn('Failed to resolve receipt logo URL:', error);
    return undefined;
  }
}
