/*
 * Turns the state of an e-invoice into a badge that names the document's type and status. One
 * component draws a state that it is handed; the other takes a bill's id, gets the state through
 * the hook and leaves the drawing to the first.
 */
import { useTranslation } from 'react-i18next';
import { useTransactionEinvoice } from '@/invoice/hooks/useTransactionEinvoice';
import { type EinvoiceState, summariseEinvoiceStatus } from '@/invoice/rules/einvoiceStatus';
import { hasText } from '@/resources/texts';
import { classNames } from '../classNames';
import { Badge } from '../indicators';
import styles from './invoice.module.css';

/** Any other summary looks like a pending one. */
const LOOKS = new Map([
  ['valid', styles.valid],
  ['invalid', styles.invalid],
  ['cancelled', styles.cancelled],
]);

export function EinvoiceStatusChip({ state }: { state: EinvoiceState | null }) {
  const { t } = useTranslation();
  const summary = summariseEinvoiceStatus(state);
  if (!summary) return null;
  // With no document yet the type reads as individual; only a document of some other type reads as
  // consolidated.
  const isIndividual = !state?.document || state.document.type === 'individual';
  const type = t(isIndividual ? 'einvoice.typeIndividual' : 'einvoice.typeConsolidated');
  // A status that has no text under this key is shown by its raw name.
  const key = `einvoice.status.${summary}`;
  return (
    <Badge className={classNames(styles.chip, LOOKS.get(summary))}>
      {t('einvoice.chip', { type, status: hasText(key) ? t(key) : summary })}
    </Badge>
  );
}

/** Asks the service by itself and follows its notices. Nothing shows while there is nothing to say. */
export function BillEinvoiceChip({ transactionId }: { transactionId: string }) {
  return <EinvoiceStatusChip state={useTransactionEinvoice(transactionId).state} />;
}
