import { desktopBridge } from './desktopBridge';
import type { SaveFileRequest } from './shellInterface';

interface ShareOptions {
  url?: string;
  urls?: string[];
  filename?: string;
  type?: string;
  /** Unless it is false, a cancelled dialog rejects. */
  failOnCancel?: boolean;
}

type ShareResult = { success: true; message: string } | { success: false; dismissedAction: true };

const PDF_SHARE_FILTERS = new Map<string | undefined, SaveFileRequest['filters']>([
  ['application/pdf', [{ name: 'PDF', extensions: ['pdf'] }]],
]);

async function shareViaDesktop({ url, urls, filename, type, failOnCancel }: ShareOptions): Promise<ShareResult> {
  const address = url || urls?.[0];
  if (!address || /^https?:/i.test(address)) {
    if (address) await desktopBridge.openExternal(address);
    return { success: true, message: '' };
  }
  const defaultName = filename && (/\.[a-z0-9]+$/i.test(filename) ? filename : `${filename}.pdf`);
  const answer = await desktopBridge.saveFile({
    sourcePath: address,
    defaultName,
    filters: PDF_SHARE_FILTERS.get(type),
  });
  if (answer.saved) return { success: true, message: answer.path };
  if (failOnCancel === false) return { success: false, dismissedAction: true };
  throw new Error('User did not share');
}

/** A desktop has no share sheet: a web address opens in the browser, and a file goes through the save dialog. */
export const desktopShare = { open: shareViaDesktop, shareSingle: shareViaDesktop, Social: {} };
