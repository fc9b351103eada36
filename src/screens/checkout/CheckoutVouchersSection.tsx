/*
 * Turns vouchers into a titled grid of tiles, and chooses the ones that are shown without a
 * member. The section filters the list, VoucherTiles works out the state of each tile, and
 * TileSection draws the frame. What is applied, refused or left to use comes from the voucher hook
 * that is passed in, so nothing is stored here.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { TileGrid } from '@/components/payments';
import type { Voucher } from '@/core/database';
import { sortFlaggedLast } from '@/payments/rules/voucherTiles';
import { AppIcon, type IconName } from '@/resources/icons';
import type { VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import styles from './checkout.module.css';
import { VoucherTile } from './VoucherTile';

export function TileSection({ icon, title, children }: { icon: IconName; title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className={styles.sectionTitle}>
        <AppIcon icon={icon} size={20} />
        {title}
      </h3>
      <TileGrid>{children}</TileGrid>
    </section>
  );
}

interface VoucherTilesProps {
  title: string;
  vouchers: readonly Voucher[];
  voucherHook: VoucherHook;
}

/** Those that would be refused come last. Nothing without vouchers. */
export function VoucherTiles({ title, vouchers, voucherHook }: VoucherTilesProps) {
  // Without this, an empty list would leave a bare title. A React hook added to this component
  // must go above this line.
  if (vouchers.length === 0) return null;
  const { appliedVoucherIds, refusalFor, getRemainingUses, addVoucher, removeVoucher } = voucherHook;
  const tiles = vouchers.map((voucher) => {
    const isApplied = appliedVoucherIds.includes(voucher.id);
    // An applied voucher is not asked for a refusal, so it is not sorted to the end: with A
    // refused and B applied, B comes before A.
    return { voucher, isApplied, uses: getRemainingUses(voucher), refusal: isApplied ? null : refusalFor(voucher) };
  });
  return (
    <TileSection icon="TicketPercent" title={title}>
      {sortFlaggedLast(tiles, ({ refusal }) => refusal !== null).map((tile) => (
        <VoucherTile key={tile.voucher.id} {...tile} addVoucher={addVoucher} removeVoucher={removeVoucher} />
      ))}
    </TileSection>
  );
}

/** The vouchers that any guest may use, member or not. */
export function CheckoutVouchersSection({ voucherHook }: { voucherHook: VoucherHook }) {
  const { t } = useTranslation();
  // Filtered before VoucherTiles sees the list, so when nothing is left the title goes as well.
  const open = voucherHook.vouchers.filter(
    (voucher) => voucher.isActive && voucher.audience !== 'assigned' && !voucherHook.requiresMember(voucher),
  );
  return <VoucherTiles title={t('checkoutMembership.checkoutVouchers')} vouchers={open} voucherHook={voucherHook} />;
}
