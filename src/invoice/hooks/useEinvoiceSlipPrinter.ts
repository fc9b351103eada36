/*
 * Gives components slip printing bound to their terminal, as an object that stays the same until
 * the terminal changes.
 */
import { useMemo } from 'react';
import { useTerminal } from '@/core/terminal';
import { printEinvoiceSlip } from '../operations/einvoiceSlip';

export function useEinvoiceSlipPrinter() {
  const terminal = useTerminal();
  return useMemo(() => ({ printEinvoiceSlip: printEinvoiceSlip.bind(null, terminal) }), [terminal]);
}
