import { type PrinterControls, startPrinters } from '@standins/printers';
import { expect, onTestFinished } from 'vitest';
import { transItemsOf } from '@/core/database';
import { connectShell } from '@/core/desktop/connection';
import { onNotice, onNoticeWithdrawn } from '@/core/notices';
import { stopAll } from '@/core/stopAll';
import { type SavedPrinter, SET_SAVED_PRINTERS } from '@/core/store';
import { startKitchenDispatch } from '@/printing/operations/kitchenDispatch';
import { setUpCafe } from './cafe';
import { createTestTerminal, type TestTerminalOptions } from './terminal';

/** Stand-in printers without the rest of the outside world, until the test ends. */
export async function startTestPrinters() {
  const printers = await startPrinters();
  onTestFinished(printers.stop);
  return printers.controls;
}

/** The cafe with all stand-in printers saved. Rice and fish go to "Kitchen" (1), tea to "Bar" (2), beer to both. */
export async function openPrintingCafe(options?: TestTerminalOptions, shared?: PrinterControls) {
  const printers = shared ?? (await startTestPrinters());
  const terminal = await createTestTerminal(options);
  connectShell(terminal.shell.shell);
  setUpCafe(terminal);
  terminal.db.write((tx) => {
    for (const [id, kpList] of Object.entries({ rice: [1], fish: [1], tea: [2], beer: [2, 0, 1, 2] })) {
      tx.update('ItemV2', id, { kpList });
    }
    tx.create('KpAssignV2', { slNo: 1, posId: 'POS1', kpNo: 1, kpId: 'Kitchen', area: '' });
    tx.create('KpAssignV2', { slNo: 2, posId: 'POS1', kpNo: 2, kpId: 'Bar', area: '' });
    tx.create('KpAssignV2', { slNo: 3, posId: 'POS2', kpNo: 2, kpId: 'Kitchen', area: '' });
  });
  const saved = printers.savedPrinters();
  terminal.store.dispatch(SET_SAVED_PRINTERS(saved));
  return { terminal, printers, receipt: saved[0]!, kitchen: saved[1]!, bar: saved[2]!, labels: saved[3]! };
}

/** A docket on one line, without its rules and its foot. */
export const gistOf = (paper: string) =>
  paper
    .replace(/Covers.*?\[cut]/gs, '|')
    .replace(/-{21}/g, '')
    .replace(/\s+/g, ' ')
    .trim();

/** The same cafe with its kitchen's dockets, which print by themselves. */
export async function openKitchen(options?: TestTerminalOptions) {
  const cafe = await openPrintingCafe(options);
  const { terminal, printers } = cafe;
  onTestFinished(startKitchenDispatch(terminal));
  return {
    ...cafe,
    notices: collectNotices(),
    dockets: (name: string) => expect.poll(() => printers.papers(name).map(gistOf)),
    linesOf: (billId: string) => transItemsOf(terminal.db, billId).all(),
    marks: () => terminal.db.query('WaitingDocket').count(),
  };
}

/** A printer that fails at once, where one that is switched off takes five seconds. */
export const withBadPort = (printer: SavedPrinter): SavedPrinter => ({ ...printer, port: '99999' });

/** The banners from now to the test's end, each as "type: title description". */
export function collectNotices(): string[] {
  const notices: string[] = [];
  onTestFinished(
    onNotice(({ alertType, title, description = '' }) => notices.push(`${alertType}: ${title} ${description}`.trim())),
  );
  return notices;
}

/** What the banners that can be withdrawn say by now, with nobody to dismiss them. */
export function followBanners(): () => string[] {
  const banners = new Map<string, string>();
  const show = onNotice(({ key, title, description }) => void (key && banners.set(key, `${title} ${description}`)));
  const withdraw = onNoticeWithdrawn((key) => void banners.delete(key));
  onTestFinished(stopAll(show, withdraw));
  return () => [...banners.values()];
}
