/** The generic cashier's name in the four languages: nobody was logged in. */
export const STAFF_NO_LOGIN_NAMES: ReadonlySet<string> = new Set(['cashier op', '收银员', '收銀員', 'op juruwang']);
/** Names on a payment that are a source of orders, not a person. */
export const STAFF_SOURCE_NAMES: ReadonlySet<string> = new Set(['grabfood']);

export interface StaffClassification {
  /** The same for names that differ only in letter case or surrounding blanks. */
  key: string;
  name: string;
  kind: 'staff' | 'noLogin' | 'source' | 'unknown';
}

type Text = string | null | undefined;

const folded = (text: Text) => (text ?? '').trim().toLowerCase();

export function classifyStaffName(name: Text): StaffClassification {
  const key = folded(name);
  if (!name || !key) return { key: 'unknown', name: '', kind: 'unknown' };
  if (STAFF_NO_LOGIN_NAMES.has(key)) return { key: 'noLogin', name: '', kind: 'noLogin' };
  const kind = STAFF_SOURCE_NAMES.has(key) ? 'source' : 'staff';
  return { key: `${kind}:${key}`, name: name.trim(), kind };
}

export function isVoucherPaymentName(name: Text): boolean {
  return /^voucher(\s*\(.*\))?$/.test(folded(name));
}

export function isPaidStatus(status: Text): boolean {
  return folded(status) === 'paid';
}

export function averageBill({ sales, bills }: { sales: number; bills: number }): number {
  return bills === 0 ? 0 : Math.round(sales / bills);
}

/** In percent, with one decimal. */
export function salesShare(part: number, total: number): number {
  return total > 0 ? Math.round((part * 1000) / total) / 10 : 0;
}

/** Rounded to thousandths first: ten portions of 0.1 are 1. */
export function formatReportQty(qty: number): string {
  const rounded = Math.round(qty * 1000) / 1000;
  return Number.isInteger(rounded) ? String(rounded) : rounded.toFixed(3);
}

export function formatMargin(margin: number | null): string {
  return margin === null ? '-' : `${(margin * 100).toFixed(1)}%`;
}
