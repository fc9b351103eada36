/*
 * Settles on one order type from where an order came from and what its sales category says. The
 * checks run in a fixed order and the first that matches decides, so moving one changes the
 * results.
 */
import type { Origin } from '@/sales/operations/announcements';

/**
 * A category that declares anything else falls through to the later checks.
 */
const KDS_ORDER_TYPES = ['dine_in', 'takeaway', 'pickup', 'delivery'];

/** What a screen can be limited to. */
export const FILTERABLE_ORDER_TYPES = ['dine_in', 'takeaway', 'qr', 'grab'] as const;

/** Tried in this order on the name of a sales category that has no order type of its own. */
const TYPE_PHRASES: [type: string, phrases: RegExp][] = [
  ['pickup', /pick\s*-?\s*up|self\s*-?\s*collect|ambil\s*sendiri|自取|drive\s*-?\s*thru|pandu\s*lalu|得来速|得來速/i],
  ['delivery', /deliver|penghantaran|foodpanda|shopee\s*food|外送|外卖|外賣|送餐/i],
  ['takeaway', /take\s*-?\s*away|take\s*out|to\s*go|bungkus|tapau|da\s*bao|外带|外帶|打包/i],
  ['dine_in', /dine|makan\s*sini|堂食|内用|內用/i],
];

export interface OrderTypeFacts {
  grabOutletId?: string | null;
  salesCategoryOrderType?: string | null;
  salesCategoryName?: string;
  isAutoTable?: boolean | null;
}

/**
 * A QR order declared as takeaway gives "takeaway", not "qr". The table flag counts only when
 * there is neither a category name nor a declared string.
 */
export function classifyOrderType(facts: OrderTypeFacts, origin: Origin): string {
  const declared = facts.salesCategoryOrderType;
  if (origin === 'grab' || facts.grabOutletId) return 'grab';
  if (declared && KDS_ORDER_TYPES.includes(declared)) return declared;
  if (origin === 'qr') return 'qr';
  const name = facts.salesCategoryName?.trim() ?? '';
  const [named] = TYPE_PHRASES.find(([, phrases]) => phrases.test(name)) ?? [];
  if (named) return named;
  if (name || typeof declared !== 'string') return 'other';
  return facts.isAutoTable ? 'takeaway' : 'dine_in';
}
