import { appFileSystem, desktopShare, toFileUrl } from '@/core/desktop';
import { perTerminal, type Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { type FontAssets, INVOICE_FONT_FILE, INVOICE_SUBSET_FONT_FILE } from '../rules/fonts';
import { downloadDashboardInvoice } from './dashboardInvoice';
import { holdInvoice, type InvoiceFile, storeInvoice } from './invoiceFolder';
import { collectInvoiceInput } from './invoiceInput';

type InvoiceResult = { ok: true; path: string } | { ok: false; reason: 'cancelled' | 'failed' };

const PAUSE_MS = 50;

/** Turning the full font into Base64 holds the page for half a second, so each is read once. */
const fontsOf = perTerminal(() => new Map<string, FontAssets>());

async function loadFontAssets(terminal: Terminal, file: string): Promise<FontAssets> {
  const fonts = fontsOf(terminal);
  const assets = fonts.get(file) ?? { fontBase64: await appFileSystem.readFileAssets(file, 'base64') };
  fonts.set(file, assets);
  return assets;
}

/** Lets the dialog show that it is loading, and hear a tap on its cross, before work that holds the page. */
async function pauseForInterface(signal: AbortSignal): Promise<void> {
  await sleep(PAUSE_MS);
  signal.throwIfAborted();
}

async function drawInvoice(terminal: Terminal, billId: string, signal: AbortSignal): Promise<InvoiceFile> {
  const [{ buildInvoice }] = await Promise.all([import('../rules/buildInvoice'), pauseForInterface(signal)]);
  const input = await collectInvoiceInput(terminal, billId);
  if (!input) throw new Error(`There is no bill ${billId}`);
  const drawWith = async (fontFile: string) => {
    const drawn = buildInvoice({ ...input, assets: await loadFontAssets(terminal, fontFile) });
    await pauseForInterface(signal);
    return drawn;
  };
  const first = await drawWith(INVOICE_SUBSET_FONT_FILE);
  const { doc, fileName } = first.doc.hasMissingGlyphs() ? await drawWith(INVOICE_FONT_FILE) : first;
  return { name: fileName, bytes: doc.bytes() };
}

/** The dashboard's invoice where it can be had, else one drawn here. Never rejects. */
export async function makeInvoice(
  terminal: Terminal,
  { id }: { id: string },
  signal: AbortSignal,
): Promise<InvoiceResult> {
  try {
    const downloaded = await downloadDashboardInvoice(terminal, id, signal);
    return {
      ok: true,
      path: downloaded ?? (await storeInvoice(terminal, await drawInvoice(terminal, id, signal), signal)),
    };
  } catch (error) {
    if (signal.aborted) return { ok: false, reason: 'cancelled' };
    console.error('Invoice failed:', error);
    return { ok: false, reason: 'failed' };
  }
}

/** Offers the file in the save dialog. False only when saving failed: a cancelled dialog is no failure. */
export async function shareInvoice(terminal: Terminal, path: string): Promise<boolean> {
  const release = holdInvoice(terminal, path);
  try {
    await desktopShare.open({ url: toFileUrl(path), type: 'application/pdf', failOnCancel: false });
    return true;
  } catch (error) {
    console.error('Invoice share failed:', error);
    return false;
  } finally {
    release();
  }
}
