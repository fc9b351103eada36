/** Whether the text is the first three groups of an IPv4 address. */
export function isIpv4Prefix(text: string): boolean {
  const groups = text.trim().split('.');
  return groups.length === 3 && groups.every((group) => /^\d{1,3}$/.test(group) && Number(group) <= 255);
}
