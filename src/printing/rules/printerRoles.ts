import type { SavedPrinter } from '@/core/store';
import type { TextKey, Translate } from '@/resources/texts';

export const RECEIPT_ROLE = 'Receipt Printer';
export const SMALL_LABEL_ROLE = 'Label Printer (S)';
const LABEL_ROLE = 'Label Printer';
/** The `modelName` of a printer that is reached over TCP. */
export const NETWORK_MODEL = 'Local IP';
export const DEFAULT_PRINTER_PORT = '9100';

/** A printer's roles. Old entries hold one role as plain text instead of a JSON list. */
export function parseLogicalNames(logicalName: string | null | undefined): string[] {
  if (!logicalName) return [];
  try {
    const roles: unknown = JSON.parse(logicalName);
    return Array.isArray(roles) ? roles.filter(Boolean).map(String) : [];
  } catch {
    return [logicalName];
  }
}

type Roles = Pick<SavedPrinter, 'logicalName'>;

function hasOnlyRole({ logicalName }: Roles, role: string): boolean {
  const roles = parseLogicalNames(logicalName);
  return roles.length === 1 && roles[0] === role;
}

export function holdsAnyRole({ logicalName }: Roles, wanted: readonly string[]): boolean {
  return parseLogicalNames(logicalName).some((role) => wanted.includes(role));
}

export const isReceiptPrinter = (printer: Roles) => holdsAnyRole(printer, [RECEIPT_ROLE]);

export const printsLabels = (printer: Roles) => holdsAnyRole(printer, [SMALL_LABEL_ROLE]);

/** Whether an order can be this printer's business, as a docket or as labels. */
export const servesKitchen = (printer: Roles) => !hasOnlyRole(printer, RECEIPT_ROLE);

/** Any other printer is the SDK's. Old entries name no model. */
export function isNetworkPrinter({ modelName }: Pick<SavedPrinter, 'modelName'>): boolean {
  return !modelName || modelName.toLowerCase() === NETWORK_MODEL.toLowerCase();
}

/** Any other role is a kitchen-printer id. */
export const isCounterRole = (role: string) => role.startsWith(RECEIPT_ROLE) || role.startsWith(LABEL_ROLE);

const ROLE_TEXTS = new Map<string, TextKey>([
  [RECEIPT_ROLE, 'printingSettings.receiptRole'],
  [SMALL_LABEL_ROLE, 'printingSettings.smallLabelRole'],
  [LABEL_ROLE, 'printingSettings.labelRole'],
]);

/** How a role is shown. Kitchen-printer ids are the shop's own names. */
export function wordRole(role: string, t: Translate): string {
  const key = ROLE_TEXTS.get(role);
  return key ? t(key) : role;
}

/** Gets the dockets and table slips of the kitchen-printer ids among its roles. */
export function isKitchenCandidate(printer: SavedPrinter): boolean {
  return isNetworkPrinter(printer) && servesKitchen(printer) && !hasOnlyRole(printer, LABEL_ROLE);
}

/** How staff are told which printer is meant. The usual port goes without saying. */
export function printerAddress({ address, port }: Pick<SavedPrinter, 'address' | 'port'>): string {
  return !port || port === DEFAULT_PRINTER_PORT ? address : `${address}:${port}`;
}

/** As "192.168.1.10 (Bar)": a waiter knows the station, not its address. */
export function addressWithRoles(address: string, printers: readonly SavedPrinter[], t: Translate): string {
  const entries = printers.filter((printer) => printerAddress(printer) === address);
  const roles = new Set(entries.flatMap(({ logicalName }) => parseLogicalNames(logicalName)));
  return roles.size > 0 ? `${address} (${[...roles].map((role) => wordRole(role, t)).join(', ')})` : address;
}
