import * as v from 'valibot';
import { stopAll } from '@/core/stopAll';
import { type RootState, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { readEinvoiceState } from '../rules/einvoiceReplies';
import type { EinvoiceState } from '../rules/einvoiceStatus';
import { companyKeyOf, companyPath, einvoiceRequest } from './einvoiceClient';

/** "" while there is nobody to ask for. */
const askingCompanyOf = (state: RootState) => (state.einvoice.enabled ? companyKeyOf(state) : '');

/** Reports a bill's e-invoice state now and whenever the service says that it changed. A failure reports nothing. */
export function watchEinvoiceState(
  terminal: Terminal,
  billId: string,
  report: (state: EinvoiceState | null) => void,
): { refresh(): void; stop(): void } {
  const { store, backend } = terminal;
  const socket = backend.realtimeSocket;
  const aboutThisBill = v.object({ transactionId: v.literal(billId) });
  let asked = 0;
  /** Answers to requests up to this one are outdated. */
  let settled = 0;

  function refresh() {
    const companyKey = askingCompanyOf(store.getState());
    if (!companyKey || !backend.isAppOnline()) return;
    const turn = ++asked;
    einvoiceRequest(terminal, companyPath(companyKey, 'transactions', billId, 'einvoice')).then(
      (reply) => {
        if (turn <= settled) return;
        settled = turn;
        report(readEinvoiceState(reply));
      },
      (error) => console.log(`The e-invoice state of bill ${billId} is not known:`, error),
    );
  }

  function dropAnswers() {
    settled = asked;
  }

  function startOver() {
    dropAnswers();
    report(null);
    refresh();
  }

  const onNotice = (payload: unknown) => v.is(aboutThisBill, payload) && refresh();
  // Notices sent while the socket was away are lost.
  socket.on('einvoice_status_changed', onNotice).on('connect', refresh);
  refresh();
  return {
    refresh,
    stop: stopAll(dropAnswers, watchStore(store, askingCompanyOf, startOver), () =>
      socket.off('einvoice_status_changed', onNotice).off('connect', refresh),
    ),
  };
}
