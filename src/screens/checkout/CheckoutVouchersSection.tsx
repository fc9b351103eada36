import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { TileGrid } from '@/components/payments';
import type { Voucher } from '@/core/database';
import { sortFlaggedLast } from '@/payments/rules/voucherTiles';
import { AppIcon, type IconName } from '@/resources/icons';
import type { VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import styles from './checkout.module.css';
import { isVoucherRefused, VoucherTile } from './VoucherTile';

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
  if (vouchers.length === 0) return null;
  return (
    <TileSection icon="TicketPercent" title={title}>
      {sortFlaggedLast(vouchers, (voucher) => isVoucherRefused(voucher, voucherHook)).map((voucher) => (
        <VoucherTile key={voucher.id} voucher={voucher} voucherHook={voucherHook} />
      ))}
    </TileSection>
  );
}

/** The vouchers that any guest may use, member or not. */
export function CheckoutVouchersSection({ voucherHook }: { voucherHook: VoucherHook }) {
  const { t } = useTranslation();
  const open = voucherHook.vouchers.filter(
    (voucher) => voucher.isActive && voucher.audience !== 'assigned' && !voucherHook.requiresMember(voucher),
  );
  return <VoucherTiles title={t('checkoutMembership.checkoutVouchers')} vouchers={open} voucherHook={voucherHook} />;
}
