import { useEffect, useEffectEvent, useState } from 'react';
import { PrintProgressModal, type PrintProgressModalProps } from './PrintProgressModal';

interface PrintRequestModalProps extends Omit<PrintProgressModalProps, 'printNonce' | 'onDone'> {
  hasPrintRequest: boolean;
  setHasPrintRequest: (hasPrintRequest: boolean) => void;
}

/** Turns each raising of a screen's flag into one print, and lowers the flag again. */
export function PrintRequestModal({ hasPrintRequest, setHasPrintRequest, ...print }: PrintRequestModalProps) {
  // The requests since the modal appeared: 0 while it is hidden.
  const [requests, setRequests] = useState(0);

  const takeRequest = useEffectEvent(() => {
    setRequests((count) => count + 1);
    setHasPrintRequest(false);
  });
  useEffect(() => {
    if (hasPrintRequest) takeRequest();
  }, [hasPrintRequest]);

  return requests > 0 && <PrintProgressModal {...print} printNonce={requests} onDone={() => setRequests(0)} />;
}
