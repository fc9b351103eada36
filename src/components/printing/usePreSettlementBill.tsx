import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { preparePreSettlementBill } from '@/printing/operations/preSettlement';
import { showSalesRefusal } from '@/sales/hooks/attempt';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { PrintRequestModal } from './PrintRequestModal';

/**
 * `printPreSettlementBill` submits the cart and prints the open bill, or says in a banner why not. An operator without
 * the right gets none. The modal belongs somewhere that outlives the button: in the cart, not in its menu.
 */
export function usePreSettlementBill() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const mayPrint = useActiveOperator().effectiveOperator?.ableReprintReceipt;
  const [billId, setBillId] = useState<string>();
  const [hasPrintRequest, setHasPrintRequest] = useState(false);

  const printPreSettlementBill = useCallback(() => {
    try {
      const prepared = preparePreSettlementBill(terminal);
      if (!prepared) return showNotice({ title: t('notifier.noCartItemsAvailable'), alertType: 'error' });
      setBillId(prepared);
      setHasPrintRequest(true);
    } catch (error) {
      console.error('The pre-settlement bill was refused:', error);
      showSalesRefusal(error);
    }
  }, [terminal, t]);

  const preSettlementModal = (
    <PrintRequestModal
      hasPrintRequest={hasPrintRequest}
      setHasPrintRequest={setHasPrintRequest}
      transId={billId}
      printType="Presettlement"
      hasReprintButton
    />
  );
  return { printPreSettlementBill: mayPrint ? printPreSettlementBill : undefined, preSettlementModal };
}
