/** DLE EOT 1. A receipt printer answers it with its status; an office printer on the same port stays silent. */
export const PRINTER_STATUS_REQUEST = Uint8Array.of(0x10, 0x04, 0x01);

/** Whether the text is the first three groups of an IPv4 address. */
export function isIpv4Prefix(text: string): boolean {
  const groups = text.trim().split('.');
  return groups.length === 3 && groups.every((group) => /^\d{1,3}$/.test(group) && Number(group) <= 255);
}
