import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import { type PrintRequest, runPrintRequest } from '../operations/receiptPrinting';

export type PrintRun =
  | { state: 'printing' }
  | { state: 'completed'; failedAddresses: readonly string[] }
  | { state: 'failed'; error: unknown };

const PRINTING: PrintRun = { state: 'printing' };

/**
 * Prints the request once for each `printNonce`, and tells of the latest run alone. `onUnseenEnd` hears of a run that
 * ends when nobody looks any more.
 */
export function usePrintRun(request: PrintRequest, printNonce: number, onUnseenEnd: (run: PrintRun) => void) {
  const terminal = useTerminal();
  /** The printers that still lack the paper, once others have it. */
  const onlyAt = useRef<readonly string[]>(undefined);
  const [run, setRun] = useState<PrintRun>(PRINTING);
  const latestRun = useRef(0);
  const printedNonce = useRef<number>(undefined);
  const isUnseen = useRef(false);

  function print() {
    const own = ++latestRun.current;
    const end = (outcome: PrintRun) => {
      if (own === latestRun.current) setRun(outcome);
      if (isUnseen.current) onUnseenEnd(outcome);
    };
    setRun(PRINTING);
    runPrintRequest(terminal, { ...request, onlyAt: onlyAt.current }).then(
      ({ failedAddresses }) => end({ state: 'completed', failedAddresses }),
      (error) => end({ state: 'failed', error }),
    );
  }

  useEffect(() => {
    isUnseen.current = false;
    return () => {
      isUnseen.current = true;
    };
  }, []);

  const printCurrent = useEffectEvent(print);
  useEffect(() => {
    // An effect may run again without a new request, and paper cannot be taken back.
    if (printedNonce.current === printNonce) return;
    printedNonce.current = printNonce;
    onlyAt.current = undefined;
    printCurrent();
  }, [printNonce]);

  function reprint() {
    if (run.state === 'completed') onlyAt.current = run.failedAddresses.length > 0 ? run.failedAddresses : undefined;
    print();
  }

  return { run, reprint };
}
