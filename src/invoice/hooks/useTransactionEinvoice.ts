/*
 * Follows one bill's e-invoice state while a component is mounted. The effect runs one watch for
 * each terminal and bill and stops it on a change or unmount. Reports land in React state, while
 * refresh reaches the current watch through a ref and so keeps its identity.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import { watchEinvoiceState } from '../operations/einvoiceState';
import type { EinvoiceState } from '../rules/einvoiceStatus';

export function useTransactionEinvoice(transactionId: string | null | undefined): {
  state: EinvoiceState | null;
  refresh(): void;
} {
  const terminal = useTerminal();
  // The bill's id is stored with its state, so the render right after a change of bill gives null
  // and not the former bill's state.
  const [known, setKnown] = useState<{ transactionId: string; state: EinvoiceState | null }>();
  const watch = useRef<ReturnType<typeof watchEinvoiceState>>(null);

  useEffect(() => {
    watch.current = transactionId
      ? watchEinvoiceState(terminal, transactionId, (state) => setKnown({ transactionId, state }))
      : null;
    return watch.current?.stop;
  }, [terminal, transactionId]);

  return {
    state: known && known.transactionId === transactionId ? known.state : null,
    refresh: useCallback(() => watch.current?.refresh(), []),
  };
}
