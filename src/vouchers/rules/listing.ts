import type { Voucher } from '@/core/database';
import type { TextKey, Translate } from '@/resources/texts';
import { isVoucherValidNow, voucherRequiresMember } from './voucherRule';

const TYPE_TEXTS: Record<string, TextKey> = {
  discount: 'discount.title',
  cashback: 'member.cashback',
  points: 'checkoutMembership.points',
};

export function campaignTypeText(campaignType: string, t: Translate): string {
  const text = TYPE_TEXTS[campaignType];
  return text ? t(text) : campaignType;
}

/** The active campaigns whose title or type, as stored or as their card shows it, holds the text. */
export function listedCampaigns(vouchers: readonly Voucher[], search: string, t: Translate): Voucher[] {
  const wanted = search.toLowerCase();
  return vouchers.filter(
    ({ isActive, title, campaignType }) =>
      isActive &&
      [title, campaignType, campaignTypeText(campaignType, t)].some((text) => text?.toLowerCase().includes(wanted)),
  );
}

/** Given to single members, or asking for one. */
export const isForMembers = (voucher: Voucher) => voucher.audience === 'assigned' || voucherRequiresMember(voucher);

interface Sale {
  now: Date;
  hasMember: boolean;
  /** The base of after-tax vouchers. */
  grandTotal: number;
  usesLeft: number;
}

/** Whether the campaign could be used on the sale in progress, or the first reason why not. */
export function standingOf(voucher: Voucher, sale: Sale) {
  if (!isVoucherValidNow(voucher, sale.now)) return 'notWithinPeriod';
  if (voucher.audience === 'assigned' && !sale.hasMember) return 'noMemberLoggedIn';
  if (sale.usesLeft <= 0) return 'noUsesRemaining';
  if (voucherRequiresMember(voucher) && !sale.hasMember) return 'noMemberLoggedIn';
  if (voucher.isMinSpend && sale.grandTotal < voucher.minSpendAmount) return 'minSpendRequired';
  return voucher.isProductsEligible ? 'eligible' : 'notEligible';
}
