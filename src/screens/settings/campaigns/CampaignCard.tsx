/*
 * Draws one campaign as a card with its standing, terms, validity and remaining uses. The voucher
 * is read in two forms: the normalized rule gives the value and the validity, while the record
 * itself gives the title, the audience and the minimum spend. The figures of the sale come in as
 * props and go to standingOf together with the current time, and the result sets the badge's text
 * and tone.
 */
import { useTranslation } from 'react-i18next';
import { Badge } from '@/components/indicators';
import type { Voucher } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useTerminal } from '@/core/terminal';
import { AppIcon } from '@/resources/icons';
import { dateText, type Translate } from '@/resources/texts';
import { campaignTypeIcon } from '@/vouchers/rules/campaignTypeIcon';
import { campaignTypeText, isForMembers, standingOf } from '@/vouchers/rules/listing';
import { normalizeVoucher, UNLIMITED_USES, type VoucherRule } from '@/vouchers/rules/voucherRule';
import styles from './campaigns.module.css';

function valueText(rule: VoucherRule, t: Translate): string {
  // Because || also replaces 0, a missing or zero multiplier reads as x1. Points campaigns return
  // here and don't reach the discount fields.
  if (rule.campaignType === 'points') return `x${rule.pointsMultiplier || 1} ${t('CampaignListing.pointsMultiplier')}`;
  return rule.calculationType === 'percentage'
    ? `${rule.percentageDiscount}%`
    : formatMoney(Math.round(rule.discountAmount));
}

/**
 * A voucher that runs for a duration shows it, or counts as always valid when the duration is
 * missing or 0. Otherwise both dates are needed, and one alone reads as no date set. 1 to 31 March
 * 2026 gives '01 Mar 26 → 31 Mar 26' in English.
 */
function validityText(rule: VoucherRule, t: Translate): string {
  const { voucherDuration: value, voucherPeriodFrom: from, voucherPeriodTo: to } = rule;
  if (rule.isVoucherInDuration)
    return value ? t('CampaignListing.duration', { value }) : t('CampaignListing.alwaysValid');
  return from && to ? [from, to].map((day) => dateText(day, 'DD MMM YY')).join(' → ') : t('CampaignListing.noDateSet');
}

interface CampaignCardProps {
  item: Voucher;
  hasMember: boolean;
  grandTotal: number;
  usesLeft: number;
}

export function CampaignCard({ item, ...sale }: CampaignCardProps) {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const rule = normalizeVoucher(item);
  const standing = standingOf(item, { ...sale, now: now() });
  // Worked out even without a minimum spend, since the badge's text receives it whatever the
  // standing.
  const amount = formatMoney(Math.round(item.minSpendAmount));
  const perGuest = sale.hasMember ? 'usesLeftAccount' : 'usesLeft';
  // An assigned voucher is counted by the member's own copies, so it gets the per-guest wording
  // even when its uses are 'global'.
  const isShared = item.usesType === 'global' && item.audience !== 'assigned';
  // Without stacking the last item is falsy; the filter before the join drops it, so no stray
  // separator appears.
  const terms = [
    campaignTypeText(item.campaignType, t),
    valueText(rule, t),
    t(isForMembers(item) ? 'CampaignListing.membersOnly' : 'CampaignListing.open'),
    item.isAllowStacking && t('CampaignListing.stackable'),
  ];

  return (
    <article className={styles.campaign}>
      <div className={styles.titleRow}>
        <AppIcon icon={campaignTypeIcon(item.campaignType)} size={20} />
        <h3>{item.title || item.campaignType}</h3>
        <Badge tone={standing === 'eligible' ? 'success' : 'error'}>
          {t(`CampaignListing.${standing}`, { amount })}
        </Badge>
      </div>
      {item.description?.trim() && <p className={styles.description}>{item.description}</p>}
      <p className={styles.terms}>{terms.filter(Boolean).join(' · ')}</p>
      <div className={styles.facts}>
        <span>
          <AppIcon icon="MapPin" size={14} />
          {item.outletName.join(', ') || t('CampaignListing.allOutlets')}
        </span>
        <span>
          <AppIcon icon="CalendarDays" size={14} />
          {validityText(rule, t)}
        </span>
        {sale.usesLeft !== UNLIMITED_USES && (
          <span data-none={sale.usesLeft === 0}>
            {t(`CampaignListing.${isShared ? 'usesLeftGlobal' : perGuest}`, { count: sale.usesLeft })}
          </span>
        )}
        {item.isMinSpend && <span>{t('CampaignListing.minSpend', { amount })}</span>}
      </div>
    </article>
  );
}
