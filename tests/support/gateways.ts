/*
 * Sets up and drives gateway payments between two terminals for tests. A café is opened with the
 * same gateway methods stored on both terminals, the workers are started separately, and a charge
 * then goes from entered payments through the completion check to a live attempt. Tests wait on
 * that attempt's phase, which moves while the workers run.
 */
import { expect, onTestFinished } from 'vitest';
import { clearPayments } from '@/checkout/operations/payments';
import type { Live } from '@/core/database';
import { type Notice, onNotice } from '@/core/notices';
import { SET_CURRENCY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { startGatewayPayment } from '@/gateways/operations/gatewayPayment';
import { startGateways } from '@/gateways/operations/startGateways';
import type { GatewayAttempt } from '@/gateways/rules/attempt';
import { startBillUploads } from '@/sync/operations/bills/startBillUploads';
import { CASH, checkOpenBill, enterPayment } from './cafe';
import { samplePaymentMethod } from './sampleRecords';
import { openTwoTerminals, PATIENT } from './twoTerminals';

const QUICK = { pollMs: 40, afterEventMs: 10, warningDelayMs: 0 };

/** The workers that a gateway payment needs, until the test ends or the returned function is called. */
export function runGateways(terminal: Terminal, pollMs = QUICK.pollMs) {
  // Bill uploads run beside the gateway worker, and one call ends both.
  const stops = [startBillUploads(terminal), startGateways(terminal, { ...QUICK, pollMs })];
  const stop = () => {
    // Taking the stops out of the list makes a second call do nothing, so a test may stop the
    // workers early and the hook at its end still runs harmlessly.
    for (const stopOne of stops.splice(0)) stopOne();
  };
  onTestFinished(stop);
  return stop;
}

/** Two terminals of a café that has the gateways of its currency. No worker runs. */
export async function openGatewayCafe(
  currency = 'MYR',
  methodsOf = currency,
  options?: Parameters<typeof openTwoTerminals>[0],
) {
  const cafe = await openTwoTerminals(options);
  const methods = cafe.world.addGatewayMethods(cafe.company, methodsOf);
  for (const { db, store } of [cafe.a, cafe.b]) {
    store.dispatch(SET_CURRENCY({ currency }));
    // Both terminals number the methods from the same list: the first gets 10, the second 11. That
    // stays clear of the 1 and 2 of cash and card, since `enterPayment` finds a method by this
    // number.
    for (const [index, { name, store_id, client_id, terminal_id, secret_key, ...keys }] of methods.entries()) {
      const method = { quarnSubFuncId: 10 + index, quarnFuncId: 3, titleName: name ?? '', hasChange: false };
      const pair = { private_key: keys.pg_private_key, public_key: keys.pg_public_key };
      const credentials = { store_id, client_id, terminal_id, secret_key, ...pair };
      db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod({ ...method, ...credentials })));
    }
  }
  // The array keeps growing after it is returned, until the test ends.
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));
  return { ...cafe, methods, notices };
}

/** Enters cash, and the rest of the open bill or part for the gateway, and checks the completion. */
export function tenderGateway(terminal: Terminal, title: string, cash = 0) {
  // Part of a name is enough, and the first match wins.
  const method = terminal.db
    .query('PaymentMethodV2')
    .all()
    .find(({ titleName }) => titleName.includes(title))!;
  clearPayments(terminal);
  // Cash goes in before the gateway is tapped, because the tap takes what is still due: with 400
  // in cash on a bill of 1000, the gateway gets 600.
  if (cash) enterPayment(terminal, CASH, cash);
  enterPayment(terminal, method);
  return checkOpenBill(terminal);
}

export function charge(terminal: Terminal, title: string, cash = 0): Live<GatewayAttempt> {
  const start = startGatewayPayment(terminal, tenderGateway(terminal, title, cash));
  // A refused start fails the test with the refusal as its message.
  if ('refusal' in start) throw new Error(start.refusal);
  return start.attempt;
}

export async function reaches(attempt: Live<GatewayAttempt>, phase: GatewayAttempt['phase']): Promise<void> {
  // Each poll reads the attempt anew and compares only its phase. A phase that passes between two
  // polls can be missed, so wait for one that lasts.
  await expect.poll(() => attempt.current(), PATIENT).toMatchObject({ phase });
}
