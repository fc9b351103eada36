import type { Page } from 'playwright-core';
import { button, field, noDialog, openTab, tap } from './anyScreen';

export const ticketCard = (board: Page, label: string) => board.getByRole('article', { name: label, exact: true });

export async function openKitchenSettings(till: Page): Promise<void> {
  await openTab(till, 'Settings');
  await tap(till, /^Kitchen Display/);
}

/** Reads the code off the screen's settings, and returns to its board. */
export async function readPairCode(board: Page): Promise<string> {
  await tap(board, 'Settings');
  const code = await board.getByText(/^\d{6}$/).innerText();
  await tap(board, 'Kitchen screen settings');
  return code;
}

/** From the till's kitchen display settings, as far as the pressed "Pair". */
export async function enterPairCode(till: Page, screenIp: string, code: string): Promise<void> {
  await tap(till, 'Add kitchen screen');
  await button(till.getByRole('dialog'), new RegExp(`${screenIp}:9310`)).click();
  await field(till, 'Pairing code').fill(code);
  await tap(till, 'Pair');
}

export async function chooseStations(till: Page, ...stations: string[]): Promise<void> {
  await tap(till.getByRole('dialog'), ...stations, 'Save');
  await noDialog(till);
}
