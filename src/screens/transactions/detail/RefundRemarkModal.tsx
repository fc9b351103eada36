/*
 * Asks for a refund reason and passes it on to refundBill. The refund plan separates money
 * returned by hand from money that goes back online, and the dialog's description spells out both
 * before staff confirm. The reasons are read from the database, and without any the dialog shows
 * an empty state and can't be confirmed.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { usePaidBillActions, useRefundPlan } from '@/afterSale/hooks/usePastBill';
import { Button } from '@/components/buttons';
import { RadioRows } from '@/components/choices';
import { Dialog } from '@/components/dialogs';
import { EmptyState } from '@/components/surfaces';
import { type TransactionV2, useQuery } from '@/core/database';
import { formatMoney } from '@/core/money';
import { GATEWAYS } from '@/gateways/rules/gateways';
import { paymentTitle } from '@/payments/rules/paymentMethods';
import { isChinese } from '@/resources/texts';
import { DueAgain } from './DueAgain';

/** Mount it while it is open. It stays when the refund is refused. */
export function RefundRemarkModal({ bill, onClose }: { bill: TransactionV2; onClose(): void }) {
  const { t, i18n } = useTranslation();
  const { refundBill } = usePaidBillActions();
  const { byHand, online } = useRefundPlan(bill);
  // One entry for each method, parted by commas: 20 in cash and 5 by card read as two amounts in
  // one sentence.
  const amounts = byHand
    .map(({ method, amount }) => `${paymentTitle(method, t)} ${formatMoney(amount, bill.currency)}`)
    .join(', ');
  // An empty byHand list joins to an empty string, which selects the text for nothing to hand
  // over.
  const toHandOver = amounts ? t('transaction.giveBack', { amounts }) : t('transaction.nothingToHandOver');
  // Falsy when nothing goes back online; the facts then hold a falsy entry, which the filter in
  // the description removes.
  const charge = online && `${GATEWAYS[online.gateway].type} ${formatMoney(online.amount, bill.currency)}`;
  const facts = [bill.receiptNo, toHandOver, charge && t('transaction.goesBackOnline', { charge })];
  const reasons = useQuery((db) => db.query('RefundTypesV2'));
  const [chosenId, setChosenId] = useState<string>();
  const chosen = reasons.find(({ refundId }) => refundId === chosenId);
  // The Chinese description is used only if the language is Chinese and the field is filled;
  // otherwise the label falls back to refundDesc.
  const options = reasons.map(({ refundId, refundDesc, refundDesc_cn }) => ({
    value: refundId,
    label: (isChinese(i18n.language) && refundDesc_cn) || refundDesc,
  }));

  // What is sent is refundDesc, whichever label was on screen, so the reason doesn't vary with the
  // language of the terminal.
  function confirm() {
    if (chosen && refundBill(bill.id, chosen.refundDesc)) onClose();
  }

  return (
    <Dialog
      isOpen
      title={t('transaction.refundRemarks')}
      description={facts.filter(Boolean).join(' · ')}
      onClose={onClose}
      actions={
        <>
          <Button large variant="tinted" onClick={() => onClose()}>
            {t('actions.cancel')}
          </Button>
          <Button large variant="danger" disabled={!chosen} onClick={confirm}>
            {t('actions.confirm')}
          </Button>
        </>
      }
    >
      <DueAgain part={bill} />
      {options.length > 0 ? (
        <RadioRows label={t('transaction.refundReason')} options={options} value={chosenId} onChange={setChosenId} />
      ) : (
        <EmptyState icon="ClipboardList" title={t('transaction.noRefundReasons')} />
      )}
    </Dialog>
  );
}
