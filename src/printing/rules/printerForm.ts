import type { KpAssignV2 } from '@/core/database';
import type { SavedPrinter } from '@/core/store';
import { isIpv4Address } from '@/core/subnet';
import { DEFAULT_PRINTER_PORT, NETWORK_MODEL, parseLogicalNames } from './printerRoles';

/** A printer while it is being added or edited. */
export interface PrinterDraft extends Omit<SavedPrinter, 'logicalName'> {
  /** In the order in which they were switched on. */
  roles: readonly string[];
}

export function draftOf(printer: Partial<SavedPrinter> = {}): PrinterDraft {
  return {
    address: printer.address ?? '',
    port: printer.port || DEFAULT_PRINTER_PORT,
    modelName: printer.modelName || NETWORK_MODEL,
    roles: parseLogicalNames(printer.logicalName),
  };
}

export function printerOf({ address, port, modelName, roles }: PrinterDraft): SavedPrinter {
  return { address, port, logicalName: JSON.stringify(roles), modelName };
}

/** A leading zero is refused: some systems read such a group as octal, and reach another host. */
export const isValidIpv4 = (text: string) => isIpv4Address(text) && !/(^|\.)0\d/.test(text);

/** While it is being typed: whether an address can still come of it. */
export function canBecomeIpv4(text: string): boolean {
  const groups = text.split('.');
  const last = groups.pop() || '0';
  return groups.length < 4 && isValidIpv4([...groups, last, '0', '0', '0'].slice(0, 4).join('.'));
}

/** An empty one stands for the usual port. */
export const isUsablePort = (text: string) =>
  !text || (/^\d+$/.test(text) && Number(text) > 0 && Number(text) <= 65_535);

export const keepDigitsAndDots = (text: string) => text.replace(/[^\d.]/g, '');

export function withRole(roles: readonly string[], role: string, isOn: boolean): string[] {
  const others = roles.filter((each) => each !== role);
  return isOn ? [...others, role] : others;
}

/** The `fixed` roles, the shop's kitchen-printer ids, then what a printer still holds although no row names it. */
export function roleOptions(
  fixed: readonly string[],
  assignments: readonly Pick<KpAssignV2, 'kpId'>[],
  held: readonly string[],
): string[] {
  return [...new Set([...fixed, ...assignments.map(({ kpId }) => kpId), ...held])].filter(Boolean);
}

/** Those of `printers` whose address none of `known` has. */
export function printersBeyond(printers: readonly SavedPrinter[], known: readonly SavedPrinter[]): SavedPrinter[] {
  return printers.filter(({ address }) => !known.some((printer) => printer.address === address));
}
