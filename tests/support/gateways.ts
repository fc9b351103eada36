import { expect, onTestFinished } from 'vitest';
import type { Live } from '@/core/database';
import { parseMoneyCents } from '@/core/money';
import { type Notice, onNotice } from '@/core/notices';
import { RESET_PAID_RECORDS, SET_CURRENCY, SET_INPUTTED_PAID_AMOUNT } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { startGatewayPayment } from '@/gateways/operations/gatewayPayment';
import { startGateways } from '@/gateways/operations/startGateways';
import type { CompleteSale } from '@/gateways/operations/work';
import type { GatewayAttempt } from '@/gateways/rules/attempt';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { startBillUploads } from '@/sync/operations/bills/startBillUploads';
import { CASH } from './cafe';
import { samplePaymentMethod } from './sampleRecords';
import { openTwoTerminals, PATIENT } from './twoTerminals';

const QUICK = { pollMs: 40, afterEventMs: 10, warningDelayMs: 0 };

/** The workers that a gateway payment needs, until the test ends or the returned function is called. */
export function runGateways(terminal: Terminal, complete: CompleteSale = completeTransaction, pollMs = QUICK.pollMs) {
  const stops = [startBillUploads(terminal), startGateways(terminal, complete, { ...QUICK, pollMs })];
  const stop = () => {
    for (const stopOne of stops.splice(0)) stopOne();
  };
  onTestFinished(stop);
  return stop;
}

/** Two terminals of a café that has the gateways of its currency. No worker runs. */
export async function openGatewayCafe(currency = 'MYR', methodsOf = currency) {
  const cafe = await openTwoTerminals();
  const methods = cafe.world.addGatewayMethods(cafe.company, methodsOf);
  for (const { db, store } of [cafe.a, cafe.b]) {
    store.dispatch(SET_CURRENCY({ currency }));
    for (const [index, { name, store_id, client_id, terminal_id, secret_key, ...keys }] of methods.entries()) {
      const method = { quarnSubFuncId: 10 + index, quarnFuncId: 3, titleName: name ?? '', hasChange: false };
      const pair = { private_key: keys.pg_private_key, public_key: keys.pg_public_key };
      const credentials = { store_id, client_id, terminal_id, secret_key, ...pair };
      db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod({ ...method, ...credentials })));
    }
  }
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));
  return { ...cafe, methods, notices };
}

/** Enters cash, and the rest of the open bill or part for the gateway, and checks the completion. */
export function tenderGateway(terminal: Terminal, title: string, cash = 0) {
  const { db, store } = terminal;
  const method = db
    .query('PaymentMethodV2')
    .all()
    .find(({ titleName }) => titleName.includes(title))!;
  const summary = currentPriceSummary(terminal);
  store.dispatch(RESET_PAID_RECORDS());
  if (cash) store.dispatch(SET_INPUTTED_PAID_AMOUNT({ ...CASH, paidAmountInputted: cash }));
  store.dispatch(
    SET_INPUTTED_PAID_AMOUNT({ ...method, paidAmountInputted: parseMoneyCents(summary.grandTotal) - cash }),
  );
  return checkCompletion(terminal, store.getState().openTrans.transactionId, summary);
}

export function charge(terminal: Terminal, title: string, cash = 0): Live<GatewayAttempt> {
  const start = startGatewayPayment(terminal, tenderGateway(terminal, title, cash));
  if ('refusal' in start) throw new Error(start.refusal);
  return start.attempt;
}

export async function reaches(attempt: Live<GatewayAttempt>, phase: GatewayAttempt['phase']): Promise<void> {
  await expect.poll(() => attempt.current(), PATIENT).toMatchObject({ phase });
}
