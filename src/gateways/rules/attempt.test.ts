/*
 * Runs the attempt rules through strings of named events and checks the final phase together with
 * the effects on the way, then checks which left attempt is offered again. Event names are looked
 * up in EVENTS and fed to `advance` one by one, each step's attempt being the input of the next.
 * Attempts are plain values built by attemptAt, so no gateway or store takes part, and time enters
 * only through `at` and `startedAt`.
 */
import { expect, test } from 'vitest';
import { type AttemptEvent, advance, attemptToResume, type GatewayAttempt, LIFETIME_MS } from './attempt';
import { type Gateway, NO_REFERENCES } from './gateways';

/**
 * The keys are the words used in the table of event strings. Attempts start at 0 there, so `at` is
 * also their age: 1000 is young, and LIFETIME_MS has just expired, because the limit itself counts
 * as over.
 */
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
  replaced: { type: 'stillOpen', at: 1000, isTraceable: false },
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

/**
 * `more` is spread last and so overrides any default. The defaults matter to the results: a sale
 * makes a refund report `refundedLate`, and an address is needed for a waiting page or code to be
 * shown again.
 */
function attemptAt(gateway: Gateway, phase: GatewayAttempt['phase'], more?: Partial<GatewayAttempt>): GatewayAttempt {
  // The cast leaves out `checked`, which `advance` hands on without reading.
  const sale = { methodId: 3 } as GatewayAttempt['sale'];
  const payment = {
    amount: 2350,
    currency: 'MYR',
    startedAt: 0,
    references: { ...NO_REFERENCES, address: 'https://' },
  };
  return { id: 'A', billId: 'B', gateway, phase, sale, isLeft: false, isUnwanted: false, ...payment, ...more };
}

// The last column lists work, status and report of each step, in that order. Take 'cancel open
// paid completed' from waiting: cancel gives `withdraw`, open at 1000 ms is too young to change
// anything, paid gives `complete` and 'Success', and completed reports `paidLate` because the
// attempt was left.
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
  ['revenueMonster', 'waiting', 'replaced', 'waiting', ''],
  ['revenueMonster', 'waiting', 'cancel open replaced', 'unproven', 'withdraw resultUnknown'],
  ['fiuu', 'waiting', 'cancel replaced untraceable', 'unproven', 'withdraw resultUnknown'],
  ['fiuu', 'claimed', 'open completed restart paid', 'completed', ''],
  ['fiuu', 'claimed', 'refused', 'failed', 'Failed neverPaid'],
  ['fiuu', 'claimed', 'open untraceable', 'failed', 'Failed neverPaid'],
  ['fiuu', 'claimed', 'closed paid refunded', 'refunded', 'withdraw refund Refunded refundedLate'],
  ['fiuu', 'claimed', 'refundAsked paid refunded', 'refunded', 'withdraw refund Refunded'],
  ['fiuu', 'claimed', 'closed refused', 'failed', 'withdraw Failed'],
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
  // The flag outlives the phase. After 'closed' a claimed attempt is back in waiting, and only the
  // flag makes 'refused' end there with 'Failed' instead of an empty status.
  let attempt = attemptAt(gateway, phase, { isClaimed: phase === 'claimed' });
  // The callback replaces `attempt` as it goes, so the order of the words matters: 'cancel
  // created' fails and withdraws, whereas 'created cancel' would first reach waiting.
  const seen = events.split(' ').flatMap((name) => {
    const step = advance(attempt, EVENTS[name as keyof typeof EVENTS]);
    attempt = step.attempt;
    // An empty status drops out like a missing one, so a step that clears the bill's status adds
    // no word to the row.
    return [step.work, step.status, step.report].filter(Boolean);
  });
  // Phase and effects are compared as one pair, so a failing row shows both. A row without effects
  // yields an empty string.
  expect([attempt.phase, seen.join(' ')]).toEqual([to, effects]);
});

// A page is offered again for 600,000 ms and a code for 90,000 ms. So 8 minutes (480,000) passes
// for the page and 11 (660,000) does not, while the code passes at 1 minute (60,000) and not at 2
// (120,000). Another amount or a missing address rules out even a young page.
test.each<[Gateway, minutes: number, change: Partial<GatewayAttempt>, isResumed: boolean]>([
  ['revenueMonster', 8, {}, true],
  ['revenueMonster', 11, {}, false],
  ['revenueMonster', 1, { amount: 2000 }, false],
  ['revenueMonster', 1, { references: NO_REFERENCES }, false],
  ['fiuu', 1, {}, true],
  ['fiuu', 2, {}, false],
])('%s shows what was left %i min ago again (%j): %s', (gateway, minutes, change, isResumed) => {
  // It has to be left: an attempt that a screen still shows is returned whatever its age or
  // amount, and the limits would go untested.
  const left = attemptAt(gateway, 'waiting', { isLeft: true, ...change });
  // The left attempt started at 0, so the start of the wanted one is the age being tested.
  const wanted = attemptAt(gateway, 'creating', { startedAt: minutes * 60_000 });
  // `toBe` compares identity: the stored attempt itself must come back, not a copy of it.
  expect(attemptToResume([left], wanted)).toBe(isResumed ? left : undefined);
});
