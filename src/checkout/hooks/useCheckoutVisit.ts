import { useNavigation } from '@react-navigation/core';
import { useEffect, useMemo, useState } from 'react';
import type { RouteName } from '@/core/navigation';
import { useTerminal } from '@/core/terminal';
import { useVoucherCampaigns, type VoucherHook } from '@/vouchers/hooks/useVoucherCampaigns';
import type { Visit } from '../operations/completeOrder';
import { dropMemberChoices, withPaymentsFollowing } from '../operations/payments';

const GATEWAY_SCREEN: RouteName = 'PaymentGatewayScreen';

/** One stay at a payment panel: the bill that was open when it began, and its vouchers, which payments follow. */
export function useCheckoutVisit(): { visit: Visit; voucherHook: VoucherHook } {
  const terminal = useTerminal();
  const navigation = useNavigation();
  const [billId] = useState(() => terminal.store.getState().openTrans.transactionId);

  // Before the vouchers start, or it would take off those that a QR guest asked for.
  useEffect(() => {
    dropMemberChoices(terminal);
    return navigation.addListener('blur', () => {
      // The gateway charges the total as it stands, and the bill must still come to that afterwards.
      if (navigation.getState()?.routes.at(-1)?.name !== GATEWAY_SCREEN) dropMemberChoices(terminal);
    });
  }, [terminal, navigation]);

  const campaigns = useVoucherCampaigns();
  const voucherHook = useMemo(
    (): VoucherHook => ({
      ...campaigns,
      addVoucher: (id) => withPaymentsFollowing(terminal, () => campaigns.addVoucher(id)),
      addCopy: (id) => withPaymentsFollowing(terminal, () => campaigns.addCopy(id)),
      removeVoucher: (id) => withPaymentsFollowing(terminal, () => campaigns.removeVoucher(id)),
    }),
    [terminal, campaigns],
  );

  const visit = { billId, isInFront: navigation.isFocused, checkVouchers: campaigns.checkBeforePayment };
  return { visit, voucherHook };
}
