/*
 * Offers a button that prints the bill's link, and renders nothing while the hook has none. A
 * press disables the button until the printing has answered; an answer of false raises an error
 * notice.
 */
import { type ComponentProps, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { useEinvoiceLink } from '@/invoice/hooks/useEinvoiceLink';
import { useEinvoiceSlipPrinter } from '@/invoice/hooks/useEinvoiceSlipPrinter';
import { Button } from '../buttons';

/**
 * The icon, the handler and the disabled state are not for the caller: they come after the spread
 * below and would win over it.
 */
type Look = Pick<ComponentProps<typeof Button>, 'variant' | 'className'>;

/** Prints the bill's request code as a slip. Absent for a bill that gets no e-invoice. */
export function EinvoiceSlipButton({ transactionId, ...look }: { transactionId: string } & Look) {
  const { t } = useTranslation();
  const { link } = useEinvoiceLink(transactionId);
  const { printEinvoiceSlip } = useEinvoiceSlipPrinter();
  const [isPrinting, setPrinting] = useState(false);
  if (!link) return null;

  const print = async () => {
    setPrinting(true);
    const isPrinted = await printEinvoiceSlip(transactionId, link.url, link.overLimit);
    setPrinting(false);
    if (!isPrinted) showNotice({ title: t('einvoice.printFailed'), alertType: 'error' });
  };

  return (
    <Button {...look} icon="Printer" disabled={isPrinting} onClick={print}>
      {t(isPrinting ? 'einvoice.printing' : 'einvoice.printSlip')}
    </Button>
  );
}
