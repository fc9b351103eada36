/*
 * Holds the rules for setting up a kitchen screen: which stations it can show, what address was
 * typed, and where an item's lines end up. routesOf applies the same condition for replacing paper
 * as the routing of real dockets.
 */
import type { KdsDestination, SavedPrinter } from '@/core/store';
import { isIpv4Address } from '@/core/subnet';
import { type KpAssignment, kpIdsForKpNo } from '@/printing/rules/kitchenRouting';
import { holdsAnyRole } from '@/printing/rules/printerRoles';
import type { KdsAddress } from './protocol';
import { type KitchenLayout, replacesPaper } from './routing';

export const FALLBACK_SECONDS = 20;
export const PAIR_CODE_DIGITS = 6;

/** The kitchen-printer ids of one POS, or of all. */
export function kitchenIdsOf(assignments: readonly KpAssignment[], posId = ''): string[] {
  // Rows without a printer id are left out; an empty posId lets every POS through.
  const own = assignments.filter((row) => row.kpId && (!posId || row.posId === posId));
  return [...new Set(own.map(({ kpId }) => kpId))].sort();
}

export function preselectedStations(suggested: readonly string[], kitchenIds: readonly string[]): string[] {
  const known = suggested.filter((id) => kitchenIds.includes(id));
  // With no known suggestion, a sole kitchen id is chosen; with several, nothing is.
  return known.length === 0 && kitchenIds.length === 1 ? [...kitchenIds] : known;
}

/** Nothing unless the address is whole; a port that is none gives way to the usual one. */
export function typedAddress(ipText: string, portText: string, usualPort: number): KdsAddress | undefined {
  // An empty port text becomes 0 and "abc" becomes NaN, so both end up as the usual port.
  const [ip, port] = [ipText.trim(), Number(portText)];
  if (!isIpv4Address(ip)) return undefined;
  return { ip, port: Number.isInteger(port) && port > 0 && port <= 65_535 ? port : usualPort };
}

export const formatAddress = ({ ip, port }: KdsAddress) => `${ip}:${port}`;

/**
 * `paper` is absent when no printer holds the id.
 */
export interface ItemRoute {
  kpId: string;
  screens: KdsDestination[];
  paper?: 'paper' | 'paperBackup';
}

/** Where the lines of an item with these kitchen-printer numbers go. */
export function routesOf(
  kpList: readonly number[],
  { posId, assignments, destinations }: KitchenLayout,
  printers: readonly SavedPrinter[],
): ItemRoute[] {
  const idsByNumber = kpList.filter(Boolean).map((kpNo) => kpIdsForKpNo(kpNo, posId, assignments));
  const screensOf = (kpId: string) =>
    destinations.filter(({ role, logicalNames }) => role === 'prep' && logicalNames.includes(kpId));
  // One id without a replacing screen keeps the whole number on paper.
  const isPaperless = (kpIds: string[]) => kpIds.every((kpId) => screensOf(kpId).some(replacesPaper));
  return [...new Set(idsByNumber.flat())].map((kpId) => {
    // If number 1 leads to A and B and only A has a replacing screen, A still counts as "paper".
    // An id under two numbers is a backup only when both are paperless.
    const isBackup = idsByNumber.filter((kpIds) => kpIds.includes(kpId)).every(isPaperless);
    const hasPrinter = printers.some((printer) => holdsAnyRole(printer, [kpId]));
    return { kpId, screens: screensOf(kpId), ...(hasPrinter && { paper: isBackup ? 'paperBackup' : 'paper' }) };
  });
}
