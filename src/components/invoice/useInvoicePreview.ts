/*
 * Keeps the state of one invoice preview, from making the file through showing it to sharing it.
 * Each load aborts the request before it and resets the state, and each answer is checked against
 * the signal it began with. The viewer's callbacks change the same state, so a file that was made
 * can still end in an error.
 */
import { useEffect, useRef, useState } from 'react';
import { useInvoice } from '@/invoice/hooks/useInvoice';

interface Preview {
  billId: string;
  status: 'loading' | 'ready' | 'error';
  path: string;
  isViewerLoaded: boolean;
  save: 'idle' | 'saving' | 'failed';
}

const LOADING: Omit<Preview, 'billId'> = { status: 'loading', path: '', isViewerLoaded: false, save: 'idle' };

/** One invoice at a time: whatever an earlier request still has to say is dropped. */
export function useInvoicePreview() {
  const { makeInvoice, shareInvoice } = useInvoice();
  const [preview, setPreview] = useState<Preview>({ ...LOADING, billId: '' });
  const request = useRef<AbortController>(null);
  // Leaving the screen aborts too, so a late answer changes nothing.
  useEffect(() => () => request.current?.abort(), []);

  const change = (changes: Partial<Preview>) => setPreview((before) => ({ ...before, ...changes }));
  const cancel = () => request.current?.abort();

  async function load(billId: string) {
    cancel();
    request.current = new AbortController();
    // Held in a local, since the ref may point to a later request's controller once the invoice is
    // made.
    const { signal } = request.current;
    setPreview({ ...LOADING, billId });
    const result = await makeInvoice({ id: billId }, signal);
    if (!signal.aborted) change(result.ok ? { status: 'ready', path: result.path } : { status: 'error' });
  }

  async function save() {
    // A save belongs to the preview it began under. If another bill is loaded or the dialog is
    // hidden meanwhile, this signal is aborted and a late failure is not shown on the wrong
    // invoice.
    const signal = request.current?.signal;
    change({ save: 'saving' });
    const isSaved = await shareInvoice(preview.path);
    if (!signal?.aborted) change({ save: isSaved ? 'idle' : 'failed' });
  }

  return {
    preview,
    load,
    cancel,
    save,
    onViewerLoad: () => change({ isViewerLoaded: true }),
    onViewerError(error: Error) {
      console.error('Invoice preview failed:', error);
      change({ status: 'error', isViewerLoaded: false });
    },
  };
}
