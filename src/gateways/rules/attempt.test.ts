import { expect, test } from 'vitest';
import { type AttemptEvent, advance, type GatewayAttempt, LIFETIME_MS } from './attempt';
import { type Gateway, NO_REFERENCES } from './gateways';

const EVENTS = {
  online: { type: 'online' },
  ordered: { type: 'ordered', references: { orderId: 'O' } },
  created: { type: 'created', references: { transId: 'T' } },
  paid: { type: 'paid' },
  refused: { type: 'refused', failure: 'no' },
  cutOff: { type: 'cutOff' },
  lost: { type: 'answerLost', failure: 'cut' },
  open: { type: 'stillOpen', at: 1000, isTraceable: true },
  old: { type: 'stillOpen', at: LIFETIME_MS, isTraceable: true },
  untraceable: { type: 'stillOpen', at: LIFETIME_MS, isTraceable: false },
  SUCCESS: { type: 'redirected', status: 'SUCCESS' },
  CANCELLED: { type: 'redirected', status: 'CANCELLED' },
  noStatus: { type: 'redirected', status: '' },
  yes: { type: 'staffSaid', isPaid: true },
  no: { type: 'staffSaid', isPaid: false },
  cancel: { type: 'cancelled' },
  resume: { type: 'resumed', sale: { methodId: 3 } as GatewayAttempt['sale'] },
  restart: { type: 'restarted' },
  closed: { type: 'billClosed' },
  completed: { type: 'completed', paidBillId: 'B' },
  stuck: { type: 'completionFailed', failure: 'changed' },
  refundAsked: { type: 'refundAsked' },
  refunded: { type: 'refunded', status: '' },
  refundFailed: { type: 'refundFailed', failure: 'no' },
} satisfies Record<string, AttemptEvent>;

test.each<[Gateway, from: GatewayAttempt['phase'], events: string, to: GatewayAttempt['phase'], effects: string]>([
  ['fiuu', 'offline', 'online online created online', 'waiting', 'create pending'],
  ['fiuu', 'offline', 'cancel online', 'failed', ''],
  ['fiuu', 'offline', 'restart online', 'failed', ''],
  ['fiuu', 'creating', 'lost online paid', 'failed', ''],
  ['fiuu', 'creating', 'yes restart', 'failed', ''],
  ['fiuu', 'creating', 'cutOff online created', 'waiting', 'create pending'],
  ['fiuu', 'creating', 'cancel cutOff online', 'failed', ''],
  ['midtrans', 'creating', 'cancel created', 'failed', 'withdraw'],
  ['fiuu', 'waiting', 'open old paid yes paid refused cancel', 'paid', 'complete Success'],
  ['fiuu', 'waiting', 'yes completed paid closed', 'completed', 'complete Success'],
  ['fiuu', 'waiting', 'refused paid', 'failed', ''],
  ['fiuu', 'waiting', 'cancel open paid completed', 'completed', 'withdraw complete Success paidLate'],
  ['fiuu', 'waiting', 'restart paid stuck completed', 'completed', 'complete Success Success notCompleted'],
  ['fiuu', 'waiting', 'closed closed paid closed paid refunded', 'refunded', 'withdraw refund Refunded refundedLate'],
  ['fiuu', 'waiting', 'cancel old', 'failed', 'withdraw'],
  ['fiuu', 'paid', 'stuck restart', 'paid', 'Success complete Success'],
  ['fiuu', 'paid', 'stuck closed refundFailed', 'owed', 'Success refund Refund failed refundFailed'],
  ['fiuu', 'owed', 'online closed restart', 'owed', ''],
  ['fiuu', 'owed', 'refundAsked refundAsked refunded', 'refunded', 'refund Refunded refundedLate'],
  ['fiuu', 'refunding', 'restart', 'owed', 'Refund failed refundFailed'],
  ['revenueMonster', 'creating', 'ordered created', 'waiting', 'pending'],
  ['revenueMonster', 'creating', 'cancel ordered created', 'failed', 'withdraw'],
  ['revenueMonster', 'creating', 'ordered cancel created', 'failed', 'pending withdraw'],
  ['revenueMonster', 'waiting', 'SUCCESS paid CANCELLED', 'paid', 'complete Success'],
  ['revenueMonster', 'waiting', 'CANCELLED', 'failed', 'Failed'],
  ['revenueMonster', 'waiting', 'noStatus paid', 'paid', 'Cancelled complete Success'],
  ['revenueMonster', 'waiting', 'restart untraceable', 'unproven', 'resultUnknown'],
  ['yeahPayCard', 'creating', 'refused', 'failed', ''],
  ['yeahPayCard', 'creating', 'lost online yes', 'paid', 'complete Success'],
  ['yeahPayCard', 'creating', 'lost no', 'unproven', ''],
  ['yeahPayCard', 'creating', 'cancel resume no paid completed', 'completed', 'complete Success paidLate'],
  ['yeahPayCard', 'creating', 'cancel resume no closed paid refunded', 'refunded', 'refund Refunded refundedLate'],
  ['yeahPayCard', 'creating', 'resume no', 'creating', ''],
  ['yeahPayCard', 'creating', 'restart restart', 'unsure', 'resultUnknown'],
  ['yeahPayCard', 'creating', 'cancel closed paid', 'refunding', 'refund'],
  ['yeahPayCard', 'unsure', 'cancel closed', 'unproven', 'resultUnknown'],
])('%s, %s: %s ends %s', (gateway, phase, events, to, effects) => {
  const sale = { methodId: 3 } as GatewayAttempt['sale'];
  const payment = { amount: 2350, currency: 'MYR', startedAt: 0, references: NO_REFERENCES };
  let attempt: GatewayAttempt = {
    id: 'A',
    billId: 'B',
    gateway,
    phase,
    sale,
    isLeft: false,
    isUnwanted: false,
    ...payment,
  };
  const seen = events.split(' ').flatMap((name) => {
    const step = advance(attempt, EVENTS[name as keyof typeof EVENTS]);
    attempt = step.attempt;
    return [step.work, step.status, step.report].filter(Boolean);
  });
  expect([attempt.phase, seen.join(' ')]).toEqual([to, effects]);
});
