import { useTranslation } from 'react-i18next';
import { TileGrid } from '@/components/payments';
import { sortFlaggedLast } from '@/payments/rules/voucherTiles';
import { AppIcon } from '@/resources/icons';
import type { VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import styles from './checkout.module.css';
import { isVoucherRefused, VoucherTile } from './VoucherTile';

/** The vouchers that any guest may use, member or not. */
export function CheckoutVouchersSection({ voucherHook }: { voucherHook: VoucherHook }) {
  const { t } = useTranslation();
  const open = voucherHook.vouchers.filter(
    (voucher) => voucher.isActive && voucher.audience !== 'assigned' && !voucherHook.requiresMember(voucher),
  );
  if (open.length === 0) return null;
  return (
    <section aria-label={t('checkoutMembership.checkoutVouchers')}>
      <h3 className={styles.sectionTitle}>
        <AppIcon icon="TicketPercent" size={20} />
        {t('checkoutMembership.checkoutVouchers')}
      </h3>
      <TileGrid>
        {sortFlaggedLast(open, (voucher) => isVoucherRefused(voucher, voucherHook)).map((voucher) => (
          <VoucherTile key={voucher.id} voucher={voucher} voucherHook={voucherHook} />
        ))}
      </TileGrid>
    </section>
  );
}
