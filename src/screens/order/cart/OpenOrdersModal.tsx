/*
 * Lists the other open orders and switches to the one that is tapped.
 */
import { useTranslation } from 'react-i18next';
import { OpenBillList } from '@/components/bill';
import { useOrderActions } from '@/ordering/hooks/useOrderActions';
import { attempt } from '@/sales/hooks/attempt';
import { useOtherOpenOrders } from '@/sales/hooks/useOtherOpenOrders';

/** The held orders of quick service, in the dialog of the header's pill. */
export function OpenOrdersModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const bills = useOtherOpenOrders();
  const { switchOrder } = useOrderActions();

  function open(billId: string) {
    // The switch comes before the close, and both run inside one `attempt`. If the switch throws,
    // `onClose` is not reached and the list stays up.
    switchOrder(billId);
    onClose();
  }

  return (
    <OpenBillList label={t('quickService.openOrders')} bills={bills} onOpen={({ id }) => attempt(() => open(id))} />
  );
}
