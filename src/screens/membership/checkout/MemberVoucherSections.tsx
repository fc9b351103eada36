/*
 * Offers two groups of vouchers: copies given to a certain holder, and campaigns open to members
 * in general. Both the data and the actions come from voucherHook, so a press changes the state
 * there and the tiles follow.
 */
import { useTranslation } from 'react-i18next';
import { Tile } from '@/components/payments';
import { type MemberVoucher, useRecord } from '@/core/database';
import { voucherIconName } from '@/payments/rules/voucherTiles';
import { dateText } from '@/resources/texts';
import type { VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import { TileSection, VoucherTiles } from '../../checkout/CheckoutVouchersSection';

function MemberVoucherCopyTile({ copy, voucherHook }: { copy: MemberVoucher; voucherHook: VoucherHook }) {
  const { t } = useTranslation();
  const owner = useRecord('Membership', copy.memberId, ['name']);
  // A copy carries only the id of its campaign, which supplies the title and icon. Without that
  // campaign in the hook's list there is no tile.
  const voucher = voucherHook.vouchers.find(({ id }) => id === copy.voucherId);
  if (!voucher) return null;
  // Applied copies are kept by campaign id, so of two copies of one campaign only one can be
  // selected. For the same reason a copy is added by its own id but removed by the campaign's.
  const isApplied = voucherHook.appliedCopies[voucher.id] === copy.id;
  const until =
    copy.expiresAt && ` · ${t('memberVouchersPos.until', { date: dateText(copy.expiresAt, 'DD MMM YYYY') })}`;
  return (
    <Tile
      icon={voucherIconName(voucher.campaignType)}
      title={voucher.title}
      isSelected={isApplied}
      remark={t('memberVouchersPos.givenTo', { name: owner?.name ?? '' }) + (until ?? '')}
      onPress={() => (isApplied ? voucherHook.removeVoucher(voucher.id) : voucherHook.addCopy(copy.id))}
    />
  );
}

/** Vouchers that were given to the member or to a guest who ordered by QR code, and those for all members. */
export function MemberVoucherSections({ voucherHook }: { voucherHook: VoucherHook }) {
  const { t } = useTranslation();
  const { member, memberCopies, vouchers, requiresMember } = voucherHook;
  // Assigned campaigns are left out because they are offered as copies in the section above.
  // Without a member the list is empty.
  const memberOnly = vouchers.filter(
    (voucher) => member && voucher.isActive && voucher.audience !== 'assigned' && requiresMember(voucher),
  );
  return (
    <>
      {memberCopies.length > 0 && (
        <TileSection icon="Gift" title={t('memberVouchersPos.givenHeading')}>
          {memberCopies.map((copy) => (
            <MemberVoucherCopyTile key={copy.id} copy={copy} voucherHook={voucherHook} />
          ))}
        </TileSection>
      )}
      <VoucherTiles title={t('checkoutMembership.memberVouchers')} vouchers={memberOnly} voucherHook={voucherHook} />
    </>
  );
}
