import { useFocusEffect, useNavigation } from '@react-navigation/core';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { formatMoney } from '@/core/money';
import type { RouteName } from '@/core/navigation';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { dropMemberChoices } from '@/sales/operations/openBill';
import { useVoucherCampaigns, type VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import type { Visit } from '../operations/completeOrder';
import { loginMemberOfBill } from '../operations/memberChoices';
import { followPaymentMethods, startPaymentsFollowing, withPaymentsFollowing } from '../operations/payments';

const GATEWAY_SCREEN: RouteName = 'PaymentGatewayScreen';

const announceNewTotal = (before: number, now: number) =>
  showNotice({
    title: i18n.t('checkout.totalChanged', { before: formatMoney(before), now: formatMoney(now) }),
    alertType: 'warn',
  });

/** One stay at a payment panel: the bill that was open when it began, and its vouchers, which payments follow. */
export function useCheckoutVisit(): { visit: Visit; voucherHook: VoucherHook } {
  const terminal = useTerminal();
  const navigation = useNavigation();
  const [billId] = useState(() => terminal.store.getState().openTrans.transactionId);

  // Before the vouchers start, or it would take off those that a QR guest asked for.
  useEffect(() => {
    dropMemberChoices(terminal);
    loginMemberOfBill(terminal);
    return navigation.addListener('blur', () => {
      // The gateway charges the total as it stands, and the bill must still come to that afterwards.
      if (navigation.getState()?.routes.at(-1)?.name !== GATEWAY_SCREEN) dropMemberChoices(terminal);
    });
  }, [terminal, navigation]);

  const campaigns = useVoucherCampaigns();
  // Only in front: on the way out vouchers and points go, and what is missing then is told when staff come back.
  useFocusEffect(useCallback(() => startPaymentsFollowing(terminal, announceNewTotal), [terminal]));
  useEffect(() => followPaymentMethods(terminal), [terminal]);

  const { addVoucher, addCopy, removeVoucher } = campaigns;
  const choices = useMemo(
    () => ({
      addVoucher: (id: string) => withPaymentsFollowing(terminal, () => addVoucher(id)),
      addCopy: (id: string) => withPaymentsFollowing(terminal, () => addCopy(id)),
      removeVoucher: (id: string) => withPaymentsFollowing(terminal, () => removeVoucher(id)),
    }),
    [terminal, addVoucher, addCopy, removeVoucher],
  );
  const voucherHook = useMemo(() => ({ ...campaigns, ...choices }), [campaigns, choices]);

  const visit = { billId, isInFront: navigation.isFocused, checkVouchers: campaigns.checkBeforePayment };
  return { visit, voucherHook };
}
