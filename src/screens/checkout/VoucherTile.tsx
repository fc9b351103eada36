/*
 * Shows one voucher as a tile that toggles it on the bill, with its offer as text and a remark
 * about refusal or remaining uses. The parent supplies whether it is applied, its uses and any
 * refusal; the tile only words them.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { Tile } from '@/components/payments';
import type { Voucher } from '@/core/database';
import { formatMoney } from '@/core/money';
import { voucherIconName } from '@/payments/rules/voucherTiles';
import type { Translate } from '@/resources/texts';
import type { VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import { normalizeVoucher, UNLIMITED_USES } from '@/vouchers/rules/voucherRule';
import { wordVoucherRefusal } from '@/vouchers/rules/wordVoucherRefusal';

/**
 * A voucher without a campaign type is treated as a discount. Other campaign types get no offer
 * text.
 */
function offerOf(voucher: Voucher, t: Translate): string | undefined {
  if (voucher.campaignType && voucher.campaignType !== 'discount') return undefined;
  if (voucher.calculationType === 'percentage')
    return t('checkoutMembership.voucherPercentOff', { value: normalizeVoucher(voucher).percentageDiscount });
  // Rounded before the test, so an amount of 0.4 becomes 0 and shows nothing, while 0.5 becomes 1
  // and is shown.
  const amount = Math.round(voucher.discountAmount);
  return amount > 0 ? t('checkoutMembership.voucherAmountOff', { value: formatMoney(amount) }) : undefined;
}

/**
 * At or above the unlimited mark there is no remark. A count of 0 or less reads as no uses
 * remaining.
 */
function usesOf(count: number, t: Translate): string | undefined {
  if (count >= UNLIMITED_USES) return undefined;
  return count > 0 ? t('checkoutMembership.usesRemaining', { count }) : t('checkoutMembership.noUsesRemaining');
}

/**
 * The memo compares these props shallowly, so both callbacks must keep their identity between
 * renders or every tile draws again.
 */
interface VoucherTileProps extends Pick<VoucherHook, 'addVoucher' | 'removeVoucher'> {
  voucher: Voucher;
  isApplied: boolean;
  uses: number;
  /**
   * Null leaves the tile enabled. The reason is worded only while uses remain; at 0 uses the
   * remark about the uses takes its place.
   */
  refusal: string | null;
}

/** A tap puts the voucher on the bill, or takes it off again. There may be hundreds, and few change at a time. */
export const VoucherTile = memo(function VoucherTile(props: VoucherTileProps) {
  const { voucher, isApplied, uses, refusal, addVoucher, removeVoucher } = props;
  const { t } = useTranslation();
  return (
    <Tile
      icon={voucherIconName(voucher.campaignType)}
      title={voucher.title || voucher.campaignType}
      isSelected={isApplied}
      disabled={refusal !== null}
      remark={refusal && uses > 0 ? wordVoucherRefusal(refusal, t) : usesOf(uses, t)}
      onPress={() => (isApplied ? removeVoucher(voucher.id) : addVoucher(voucher.id))}
    >
      <span>{offerOf(voucher, t)}</span>
    </Tile>
  );
});
