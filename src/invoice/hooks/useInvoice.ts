/*
 * Gives components the two invoice operations bound to their terminal, in one object that stays
 * the same until the terminal changes.
 */
import { useMemo } from 'react';
import { useTerminal } from '@/core/terminal';
import { makeInvoice, shareInvoice } from '../operations/invoices';

export function useInvoice() {
  const terminal = useTerminal();
  return useMemo(
    () => ({ makeInvoice: makeInvoice.bind(null, terminal), shareInvoice: shareInvoice.bind(null, terminal) }),
    [terminal],
  );
}
