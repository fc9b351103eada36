import { formatErrorMessage } from '@/core/errors';
import { showNotice } from '@/core/notices';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { i18n } from '@/resources/texts';
import { uploadTransactions } from '@/sync/operations/bills/billUpload';
import { type GatewayAttempt, isInquired, isUnsettled, type Step } from '../rules/attempt';
import { attemptsOn } from '../rules/billFields';
import { wordReport } from '../rules/wordReport';
import { attemptsOf, billsWithAttempts, concernsOthers, onAttemptStep, tell } from './attempts';
import { textOf } from './clients/requests';
import { mirrorOnExternalDisplay } from './externalDisplay';
import { followSales } from './followSales';
import { dropEnteredPayments } from './gatewayPayment';
import { complete, create, noteNetworkChange, noticeClosedBill, poll, pullBill, refund, withdraw } from './work';

const GATEWAY_TIMING = {
  pollMs: 10_000,
  /** The back end may send its event before the bill's row can be read. */
  afterEventMs: 2000,
  /** A refund's own banner comes first. */
  warningDelayMs: 2000,
};

const isGivenUp = ({ phase, isLeft }: GatewayAttempt) => phase === 'failed' || isLeft;

function logUnsettled({ phase, gateway, amount, currency, references, failure }: GatewayAttempt, receiptNo: string) {
  const what = phase === 'owed' ? 'A refund failed' : 'A payment was taken as unpaid';
  const { transId, orderId } = references;
  console.error(`${what} at its gateway:`, { receiptNo, gateway, amount, currency, transId, orderId, failure });
}

/** Runs all gateway payments and refunds, whether or not a screen shows them. Returns its stop. */
export function startGateways(terminal: Terminal, timing = GATEWAY_TIMING): () => void {
  const { db, backend, store } = terminal;
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const works = { create, withdraw, refund, complete };
  const allAttempts = () => billsWithAttempts(db).all().flatMap(attemptsOn);

  function later(delayMs: number, run: () => void) {
    const timer = setTimeout(() => {
      timers.delete(timer);
      run();
    }, delayMs);
    timers.add(timer);
  }

  function carryOut({ attempt, work, report, status }: Step, before?: GatewayAttempt) {
    const { billId } = attempt;
    if (work) {
      // Not inside the write that asked for it, which may be a sale's with its announcements still to come.
      Promise.resolve()
        .then(() => works[work](terminal, attempt))
        .catch((error) => console.error('Error update transaction :', formatErrorMessage(error)));
    }
    if (status && concernsOthers(attempt)) void uploadTransactions(terminal, [billId]);
    const receiptNo = db.get('TransactionV2', billId)?.receiptNo ?? '';
    if (isUnsettled(attempt) && attempt.phase !== before?.phase) logUnsettled(attempt, receiptNo);
    if (report) {
      const notice = wordReport(report, attempt, receiptNo, i18n.t);
      later(report === 'refundFailed' ? timing.warningDelayMs : 0, () => showNotice(notice));
    }
    if (before && !isGivenUp(before) && isGivenUp(attempt) && attempt.phase !== 'paid')
      dropEnteredPayments(terminal, billId);
    mirrorOnExternalDisplay(terminal, attempt, before);
  }

  function askAround() {
    // A signed-out terminal keeps its attempts, but not the credentials to ask with.
    if (!backend.isAppOnline() || !store.getState().outletAuth.outletToken) return;
    for (const attempt of allAttempts()) {
      if (attempt.phase === 'offline') tell(terminal, attempt, { type: 'online' });
      if (isInquired(attempt)) void poll(terminal, attempt);
    }
  }

  /** The event names the bill and not the payment, so it is only a reason to ask. */
  function onStatusEvent(payload: unknown) {
    const billId = textOf(payload, 'orderId');
    const ask = () => attemptsOf(db, billId).map((attempt) => poll(terminal, attempt));
    ask();
    later(timing.afterEventMs, () => {
      // The terminal that offered the payment may be out of touch.
      if (ask().length === 0 && db.get('TransactionV2', billId)?.status === 'Unpaid') void pullBill(terminal, billId);
    });
  }

  function noticeClosedBills() {
    for (const billId of billsWithAttempts(db).keys()) noticeClosedBill(terminal, billId);
  }

  backend.realtimeSocket.on('payment_status_updated', onStatusEvent);
  const stop = stopAll(
    every(timing.pollMs, askAround),
    onAttemptStep(terminal, carryOut),
    followSales(terminal),
    billsWithAttempts(db).live().subscribe(noticeClosedBills),
    backend.onOnlineChange(() => {
      noteNetworkChange(terminal);
      askAround();
    }),
    () => {
      backend.realtimeSocket.off('payment_status_updated', onStatusEvent);
      for (const timer of timers) clearTimeout(timer);
    },
  );
  for (const attempt of allAttempts()) tell(terminal, attempt, { type: 'restarted' });
  noticeClosedBills();
  askAround();
  return stop;
}
