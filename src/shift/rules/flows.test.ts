/*
 * Plays lists of events through the opening, movement and closing flows and compares the state
 * they end in. A row holds a title, the starting facts, the events and the fields that matter;
 * toMatchObject ignores the others. Opening and movement keep their facts fixed for a whole row,
 * while closing works out its figures again before every step, because that flow reacts to a
 * result that changes under it.
 */
import { describe, expect, it } from 'vitest';
import { type CashMovementType, DEFAULT_TILL_SETTINGS } from '@/till/rules/tillSettings';
import { computeTillClosing } from '@/till/rules/tillSummary';
import { advanceCloseFlow, type CloseEvent, type CloseFacts, splitCountedCash, startCloseFlow } from './closeFlow';
import { advanceMovementFlow, type MovementEvent, NEW_MOVEMENT } from './movementFlow';
import { advanceOpenFlow, type OpenEvent, startOpenFlow } from './openFlow';
import type { TillStaff } from './tillStaff';

const BEN = { id: 'ben', name: 'Ben' };
const AISHA = { id: 'aisha', name: 'Aisha' };
const CASHIER = { name: 'Cashier OP' };
/**
 * The same shape that tillStaffOf gives for an outlet without operators when nobody is logged in.
 */
const NO_OPERATORS = { signedIn: CASHIER, standingManager: CASHIER };

/**
 * Without "as const" the type would widen to string and fit none of the event unions.
 */
const go = { type: 'continued' } as const;
const back = { type: 'back' } as const;
const identified = { type: 'identified', person: BEN } as const;
const approved = { type: 'approved', manager: AISHA } as const;
/**
 * The const type parameter keeps literals such as mode: 'total' narrow, so the result fits the
 * "edited" event of whichever flow receives it.
 */
const edit = <const Changes>(changes: Changes) => ({ type: 'edited', changes }) as const;
const count = (total: number) => edit({ cash: { mode: 'total', count: {}, total } });

describe('opening', () => {
  const checked = { type: 'checked', wasChecked: true } as const;
  // The third column is what the last shift left. Null makes the difference 0 whatever is counted;
  // 400 against a count of 500 leaves 100 to explain, and a reason of one space is trimmed to
  // nothing, so it does not explain it.
  it.each<[string, TillStaff, number | null, OpenEvent[], object]>([
    ['asks who it is', {}, null, [checked], { step: 'who' }],
    ['knows who is logged in', { signedIn: AISHA }, null, [checked], { step: 'count', person: AISHA }],
    ['takes any first float', {}, null, [checked, identified, count(500), go], { step: 'save', person: BEN }],
    [
      'wants a reason for a difference',
      {},
      400,
      [checked, identified, count(500), edit({ reason: ' ' }), go],
      { step: 'count', warning: 'till.reasonNeeded' },
    ],
    [
      'keeps that reason',
      {},
      400,
      [checked, identified, edit({ reason: 'Banked' }), go],
      { step: 'save', reason: 'Banked' },
    ],
    [
      'drops it with the difference',
      {},
      400,
      [checked, identified, edit({ reason: 'Hm' }), count(400), go],
      { step: 'save', reason: '' },
    ],
  ])('%s', (_case, staff, leftByLastShift, events, expected) => {
    const flow = events.reduce(
      (state, event) => advanceOpenFlow(state, event, { ...staff, leftByLastShift }),
      startOpenFlow('MYR'),
    );
    expect(flow).toMatchObject(expected);
  });
});

describe('moving cash', () => {
  const [signedIn, amount] = [{ signedIn: BEN }, edit({ amount: 500 })];
  it.each<[string, CashMovementType, TillStaff, MovementEvent[], object]>([
    ['opens the drawer at once', 'no_sale', signedIn, [], { step: 'save', person: BEN }],
    ['or after a PIN', 'no_sale', {}, [], { step: 'who' }],
    [
      'wants an amount',
      'cash_out',
      {},
      [identified, edit({ amount: 0 }), go],
      { step: 'form', warning: 'till.enterAmount' },
    ],
    ['takes cash in without a manager', 'cash_in', signedIn, [amount, go], { step: 'save', approver: undefined }],
    ['asks one for a drop', 'cash_drop', signedIn, [amount, go], { step: 'approve' }],
    ['keeps the form behind that', 'cash_out', signedIn, [amount, go, back], { step: 'form', amount: 500 }],
    ['names the manager', 'cash_out', signedIn, [amount, go, approved], { step: 'save', approver: AISHA }],
    ['needs no PIN where nobody has one', 'cash_out', NO_OPERATORS, [amount, go], { step: 'save', approver: CASHIER }],
  ])('%s', (_case, kind, staff, events, expected) => {
    // With this setting off no kind would need approval, and the row that expects "approve" would
    // end in "save".
    const facts = { ...staff, settings: { manager_pin_cash_out: true } };
    // The choice of a kind also applies signedIn, which is why "no_sale" reaches "save" without a
    // further event once Ben is known.
    const all: MovementEvent[] = [{ type: 'chosen', kind }, ...events];
    expect(all.reduce((state, event) => advanceMovementFlow(state, event, facts), NEW_MOVEMENT)).toMatchObject(
      expected,
    );
  });
});

describe('closing', () => {
  /** A number is what the drawer should hold from then on; at first 15000. */
  function play(steps: (CloseEvent | number)[], facts: Partial<CloseFacts> = {}) {
    const { declareMethods = [] } = facts;
    // The float is above every count in the table, so the suggested amount to leave is capped by
    // the count: 14950 counted gives 14950 left and 0 to bank.
    const settings = { ...DEFAULT_TILL_SETTINGS, default_float: 20000 };
    let [flow, openingFloat] = [startCloseFlow('EUR', {}), 15000];
    // These three events lead from "who" over "checking" and "prepare" to "count", where the rows
    // begin. The constant heard is declared further down, which works because play is not called
    // before then.
    for (const step of [identified, heard, go, ...steps]) {
      const { cash, declaredTotals } = flow;
      // Worked out from the flow before the step is applied, so an event is judged by the count
      // that stood until then. Against 15000, a count of 14950 is 50 short and within the
      // tolerance; 14000 is 1000 short and is not.
      const closing = computeTillClosing([], {
        openingFloat,
        countedCash: cash.total,
        declaredTotals,
        declareMethods,
        tolerance: 50,
      });
      // A number sends no event, so the flow notices the new figure only at the next one. After an
      // accepted 15000, the number 16000 changes the signature, and the following go leads back to
      // "result".
      if (typeof step === 'number') openingFloat = step;
      else flow = advanceCloseFlow(flow, step, { settings, declareMethods, closing, ...facts });
    }
    return { ...flow, ...splitCountedCash(flow) };
  }
  // Ends in "approve", or in "leave" where a standing manager vouches for the 1000 that are
  // missing.
  const short = [count(14000), go, edit({ reason: 'Wrong change' }), go];
  const recount = { type: 'recounted' } as const;
  const card = { declareMethods: ['Card'] };
  const heard = { type: 'checked', wasChecked: true, unpaidBills: 0 } as const;

  // An approver is kept only while the accepted signature still matches. Going back leaves both in
  // place, so go reaches "leave" again; a recount clears the approver even if the same 14000
  // stands. The amount to leave survives a recount: set to 14000 at first, it stays 14000 after
  // 15000 is counted.
  it.each<[string, (CloseEvent | number)[], object, Partial<CloseFacts>?]>([
    [
      'a balanced count needs no reason and no manager',
      [count(14950), go, go],
      { step: 'leave', left: 14950, toBank: 0 },
    ],
    [
      'no more is left than was counted',
      [count(15000), go, go, edit({ toLeave: 30000 }), go],
      { step: 'closing', left: 15000 },
    ],
    [
      'the till closes once the other terminals were asked again',
      [count(15000), go, go, go, { type: 'checked', wasChecked: false, unpaidBills: 3 }],
      { step: 'save', wasChecked: false, unpaidBills: 0 },
    ],
    ['unless one had a sale', [count(15000), go, go, go, 16000, heard], { step: 'result' }],
    ['a total that is left alone counts as 0', [count(15000), go, go, go], { step: 'leave' }, card],
    ['a difference needs a reason', [count(14000), go, go], { step: 'result', warning: 'till.reasonNeeded' }],
    ['and a manager', short, { step: 'approve' }],
    ['unless nobody has a PIN', short, { step: 'leave', approver: CASHIER }, NO_OPERATORS],
    ['a look back keeps the approval', [...short, approved, back, go], { step: 'leave', approver: AISHA }],
    ['a recount does not', [...short, approved, back, recount, go, go], { step: 'approve', recounts: 1 }],
    [
      'a balanced recount drops reason and approver',
      [...short, approved, back, recount, count(15000), go, go],
      { step: 'leave', reason: '', approver: undefined, left: 14000 },
    ],
    ['a late sale leads back', [count(15000), go, go, 16000, go], { step: 'result', warning: 'till.resultChanged' }],
    ['and voids an approval', [...short, approved, back, 16000, go], { step: 'approve', approver: undefined }],
    ['also one being typed', [...short, 16000, approved], { step: 'result', approver: undefined }],
  ])('%s', (_case, steps, expected, facts) => expect(play(steps, facts)).toMatchObject(expected));
});
