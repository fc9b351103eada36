import type { TransactionV2, TransItemV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { type Announcement, onAnnouncements } from '@/sales/operations/announcements';
import { mainBillOf } from '@/sales/operations/paidParts';
import { hasNamedPayment } from '@/sales/rules/billStatus';
import { guestMoneyOf } from './books';

/** Units by item id. */
export type Units = Map<string, number>;

/** Money, credit, points and vouchers that one till took for one bill or part. */
export interface Payment {
  table: string;
  billId: string;
  posId: string;
  units: Units;
  money: number;
  credit: number;
  points: number;
  voucherUses: number;
}

/** What staff did themselves, on either till. What a till changes while it syncs is none of it. */
export interface Deeds {
  ordered: Units;
  payments: Payment[];
  /** The payment that each refund, and each void of a paid bill, has given back. */
  paidOut: Payment[];
  /** Units taken off by each void, lowered quantity or refund. */
  takenOff: Units[];
  /** The same before the tills could miss each other. */
  longGone: Units[];
  /** Parts of tables that were voided: what is refunded of them, is off as well. */
  partsOfVoided: Set<string>;
  corrections: { billId: string; posId: string; method: string }[];
  moves: { billId: string; table: string }[];
  /** All that any till ever handed to the kitchen. */
  cooked: Units;
}

function addUnits(to: Units, lines: readonly Pick<TransItemV2, 'itemId' | 'qty'>[]): Units {
  for (const { itemId, qty } of lines) to.set(itemId, (to.get(itemId) ?? 0) + qty);
  return to;
}

function paymentOf({ db }: Terminal, bill: TransactionV2, lines: readonly TransItemV2[]): Payment {
  const own = 'transactionId == $0 AND wasMadeHere == true';
  const entry = db.query('MembershipTransaction').where(own, bill.id).first();
  return {
    table: bill.tableName,
    billId: bill.id,
    posId: bill.posId ?? '',
    units: addUnits(new Map(), lines),
    money: guestMoneyOf(bill),
    credit: entry?.creditSpent ?? 0,
    points: (entry?.pointsSpent ?? 0) - (entry?.pointsEarned ?? 0),
    voucherUses: db.query('VoucherRedemption').where(own, bill.id).count(),
  };
}

/** Keeps account of what is done inside `act`. */
export function followStaff(tills: readonly Terminal[]) {
  const deeds: Deeds = {
    ordered: new Map(),
    payments: [],
    paidOut: [],
    takenOff: [],
    longGone: [],
    partsOfVoided: new Set(),
    corrections: [],
    moves: [],
    cooked: new Map(),
  };
  let isActing = false;

  /** Whoever refunds gives back the whole payment, also for lines that have not arrived there. An open bill asks for them again. */
  function notePaidOut({ db }: Terminal, before: TransactionV2) {
    const payment = deeds.payments.find(({ billId, posId }) => billId === before.id && posId === before.posId);
    if (before.status !== 'Paid' || !hasNamedPayment(before) || !payment) return;
    deeds.paidOut.push(payment);
    if (mainBillOf(db, before.id)?.status !== 'Unpaid') deeds.takenOff.push(payment.units);
  }

  function note(terminal: Terminal, heard: Announcement) {
    if (heard.type === 'linesSent') addUnits(deeds.cooked, heard.lines);
    if (!isActing) return;
    if (heard.type === 'linesSent') addUnits(deeds.ordered, heard.lines);
    if (heard.type === 'billSettled') deeds.payments.push(paymentOf(terminal, heard.bill, heard.lines));
    if (heard.type === 'billRefunded' || heard.type === 'billVoided') notePaidOut(terminal, heard.before);
    if (heard.type === 'linesVoided' && heard.before[0]?.status === 'Unpaid')
      deeds.takenOff.push(addUnits(new Map(), heard.lines));
    if (heard.type === 'billVoided' && heard.before.status === 'Unpaid')
      for (const id of heard.before.paidSplitTransIds) deeds.partsOfVoided.add(id);
    if (heard.type === 'billMoved') deeds.moves.push({ billId: heard.bill.id, table: heard.bill.tableName });
    if (heard.type === 'billChanged' && heard.change === 'payment')
      deeds.corrections.push({
        billId: heard.bill.id,
        posId: heard.bill.posId ?? '',
        method: heard.bill.payments[0]?.payMethodName ?? '',
      });
  }

  const stops = tills.map((terminal) => onAnnouncements(terminal, (heard) => note(terminal, heard)));
  return {
    deeds,
    /** Both tills know what was done so far. */
    shareNews() {
      deeds.longGone.push(...deeds.takenOff.splice(0));
    },
    async act(deed: () => unknown) {
      isActing = true;
      try {
        await deed();
      } finally {
        isActing = false;
      }
    },
    stop() {
      for (const stop of stops) stop();
    },
  };
}
