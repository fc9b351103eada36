import type { Database, TransItemV2 } from '@/core/database';
import { withMoneyFallback } from '@/core/money';
import { stopAll } from '@/core/stopAll';
import { SET_PRICE_SUMMARY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import {
  type CalculatedSummary,
  calculatePricing,
  linesToPay,
  NOTHING_TO_PRICE,
  type PriceSummaryPayload,
} from '../rules/priceSummary';
import { unpaidLinesOf } from './bills';
import { checkoutTermsOf } from './checkout';
import { paidUnitsOn } from './paidParts';

type Pricer = Pick<Terminal, 'db' | 'store'>;

/** Never throws: a failure gives a banner and the zero summary. */
export function summaryOrZero(payload: PriceSummaryPayload): CalculatedSummary {
  return withMoneyFallback(null, () => calculatePricing(payload)) ?? calculatePricing(NOTHING_TO_PRICE);
}

function openBillPayload({ db, store }: Pricer): PriceSummaryPayload<TransItemV2> {
  const state = store.getState();
  const terms = checkoutTermsOf(state);
  const bill = db.get('TransactionV2', state.openTrans.transactionId);
  return {
    ...terms,
    transData: bill && unpaidLinesOf(db, bill.id).all(),
    cartItemData: state.cartList.cartItems,
    paidUnits: bill && paidUnitsOn(db, bill),
  };
}

/** The summary of the open bill and the cart as they are now. */
export function currentPriceSummary(terminal: Pricer): CalculatedSummary {
  return summaryOrZero(openBillPayload(terminal));
}

/** The sent lines that the guest is to pay now. Until something is chosen for a part, that is all that is left. */
export function currentLinesToPay(terminal: Pricer): readonly TransItemV2[] {
  const payload = openBillPayload(terminal);
  return linesToPay({ ...payload, isSplit: payload.splitTransItem.length > 0 });
}

function watchBill(db: Database, billId: string, listener: () => void) {
  const listing = db.liveRecord('TransactionV2', billId, ['paidSplitTransIds']);
  const listed = listing.current();
  // Another terminal's part can arrive after the bill that lists it.
  const partLines = db.query('TransItemV2').where('transactionId IN $0', listed?.paidSplitTransIds ?? []);
  const watched = [unpaidLinesOf(db, billId).live(), listing, partLines.select(['status']).live()];
  return {
    isOutdated: (openBillId: string) => openBillId !== billId || listing.current() !== listed,
    current: () => watched.map((live) => live.current()),
    stop: stopAll(...watched.map((live) => live.subscribe(listener))),
  };
}

function differs(stored: object, summary: object): boolean {
  const figures = new Map(Object.entries(summary));
  return Object.entries(stored).some(([name, value]) => JSON.stringify(value) !== JSON.stringify(figures.get(name)));
}

/**
 * Keeps `priceSummary` in the store equal to the open bill's. It works after the running synchronous block, so a write
 * and the actions around it are priced once, and only when something that counts has changed.
 */
export function startPriceSummaryUpdater(terminal: Pricer): () => void {
  const { db, store } = terminal;
  let bill = watchBill(db, store.getState().openTrans.transactionId, schedule);
  let lastInputs: unknown[] = [];
  let isDue = false;

  function update(): void {
    const { openTrans, cartList, paymentPaidAmount, membership, priceSummary } = store.getState();
    if (bill.isOutdated(openTrans.transactionId)) {
      bill.stop();
      bill = watchBill(db, openTrans.transactionId, schedule);
    }
    const inputs = [...bill.current(), cartList.cartItems, paymentPaidAmount, membership];
    if (inputs.every((input, index) => input === lastInputs[index])) return;
    lastInputs = inputs;
    const summary = currentPriceSummary(terminal);
    if (differs(priceSummary, summary)) store.dispatch(SET_PRICE_SUMMARY(summary));
  }

  function schedule(): void {
    if (isDue) return;
    isDue = true;
    queueMicrotask(() => {
      if (!isDue) return;
      isDue = false;
      update();
    });
  }

  const stopWatching = stopAll(store.subscribe(schedule), () => bill.stop());
  update();
  return () => {
    isDue = false;
    stopWatching();
  };
}
