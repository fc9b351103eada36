/*
 * Shows one of two sets of tiles: ways to add a member while there is none, and the member's
 * balances, vouchers, history and logout once there is. Logging in or out swaps the sets by
 * itself, because both depend on useLoggedInMember. The voucher hook is passed in and shared, so
 * the cashback tile and the voucher sections work on the same state.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { ScrollArea } from '@/components/lists';
import { Tile, TileGrid } from '@/components/payments';
import { useLoggedInMember } from '@/members/hooks/useMembers';
import type { VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import { LoginMemberModal } from '../dialogs/LoginMemberModal';
import { MemberHistoryModal } from '../dialogs/MemberHistoryModal';
import { MemberVouchersModal } from '../dialogs/MemberVouchersModal';
import { RegisterMemberModal } from '../dialogs/RegisterMemberModal';
import styles from '../members.module.css';
import { BalanceTiles } from './BalanceTiles';
import { MemberEntryTiles } from './MemberEntryTiles';
import { MemberVoucherSections } from './MemberVoucherSections';

/** The checkout's Membership tab. It only chooses: a completion settles without it. */
export function CheckoutMembership({ voucherHook, isTestBill }: { voucherHook: VoucherHook; isTestBill: boolean }) {
  const { t } = useTranslation();
  const member = useLoggedInMember();
  const { logoutMember } = useMemberChoices();
  // One name for the open dialog means that two can never be open together; undefined means none.
  const [dialog, setDialog] = useState<'register' | 'login' | 'vouchers' | 'history'>();
  const close = () => setDialog(undefined);
  // A test bill gets neither cashback nor the voucher sections. The entry tiles know only two of
  // the four dialog names, so the others are passed on as undefined. Login is quiet here because
  // the tiles change to the member's own. The vouchers and history dialogs also check for the
  // member, and go away if the member does.
  return (
    <ScrollArea>
      <div className={styles.section}>
        {member ? (
          <TileGrid>
            <BalanceTiles member={member} cashback={isTestBill ? null : voucherHook.availableCashback} />
            <Tile icon="Tag" title={t('memberVouchersPos.tile')} onPress={() => setDialog('vouchers')} />
            <Tile icon="History" title={t('checkoutMembership.history')} onPress={() => setDialog('history')} />
            <Tile icon="LogOut" title={t('checkoutMembership.logout')} onPress={() => logoutMember()} />
          </TileGrid>
        ) : (
          <MemberEntryTiles
            selectedTile={dialog === 'register' || dialog === 'login' ? dialog : undefined}
            onRegister={() => setDialog('register')}
            onLogin={() => setDialog('login')}
          />
        )}
        {!isTestBill && <MemberVoucherSections voucherHook={voucherHook} />}
      </div>
      {dialog === 'register' && <RegisterMemberModal onClose={close} />}
      {dialog === 'login' && <LoginMemberModal isQuiet onClose={close} />}
      {dialog === 'vouchers' && member && <MemberVouchersModal member={member} onClose={close} />}
      {dialog === 'history' && member && <MemberHistoryModal memberId={member.id} onClose={close} />}
    </ScrollArea>
  );
}
