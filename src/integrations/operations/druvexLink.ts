import { type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import { createTurnsBySubject } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { type Announcement, onAnnouncements } from '@/sales/operations/announcements';
import { readBillFamily } from '@/sales/operations/billFamily';
import { isLive } from '@/sales/rules/billStatus';
import { isDividedFrom, mergedFromIdOf } from '@/sales/rules/derivedIds';
import { createDruvexClient, type DruvexClient } from './druvexClient';

// The display knows a dish by the line it was first sent as, and lists it under that line's bill, its "order", for
// good. All that a call needs is read when the change is announced: by its turn the bill may have changed again.

interface DisplayCall {
  orderId: string;
  send(display: DruvexClient): Promise<void>;
}

/** A copy that another terminal's merge or discount made does not name its original, but its id follows from it. */
function firstSentOf(db: DatabaseReader, line: TransItemV2): TransItemV2 {
  const dividedFromId = () =>
    transItemsOf(db, line.transactionId)
      .keys()
      .find((id) => isDividedFrom(id)(line.id));
  const original =
    db.get('TransItemV2', line.kitchenLineId ?? mergedFromIdOf(line.id)) ?? db.get('TransItemV2', dividedFromId());
  return original ? firstSentOf(db, original) : line;
}

function lineCall(db: DatabaseReader, before: TransItemV2, after: TransItemV2): DisplayCall {
  const sent = firstSentOf(db, after);
  const { lines } = readBillFamily(db, sent.transactionId);
  const live = lines.filter((line) => isLive(line) && firstSentOf(db, line).id === sent.id);
  return { orderId: sent.transactionId, send: (display) => display.updateKDSTransItem({ sent, live, before, after }) };
}

/** For the bill's own order and those merged into it. A split part or an empty bill has none. */
function orderCalls(db: DatabaseReader, bill: TransactionV2, holder = bill): DisplayCall[] {
  const dishes = transItemsOf(db, bill.id).where('splitFromId == nil').all();
  const orderIds = new Set(dishes.map((line) => firstSentOf(db, line).transactionId));
  return [...orderIds].flatMap((orderId) => {
    const order = orderId === bill.id ? bill : db.get('TransactionV2', orderId);
    return order ? { orderId, send: (display) => display.updateKDSOrder(order, holder) } : [];
  });
}

/** Parts have paid for some dishes of a voided bill, and the cooks are to finish those. */
const keepsDishes = (db: DatabaseReader, { id }: TransactionV2) =>
  transItemsOf(db, id).where("status == 'Unpaid'").exists();

function callsFor(db: DatabaseReader, heard: Announcement): DisplayCall[] {
  switch (heard.type) {
    case 'linesSent': {
      const { bill, lines, origin } = heard;
      return [{ orderId: bill.id, send: (display) => display.sendKDSNewOrder(bill, lines, origin !== 'pos') }];
    }
    case 'lineChanged': {
      const { before, line } = heard;
      // The sync has settled on which bill the dish is paid. To the cook that is all the same.
      const isMoved = line.transactionId !== before.transactionId || line.status === 'Transferred';
      return isMoved ? [] : [lineCall(db, before, line)];
    }
    case 'linesVoided':
      // A lowered quantity comes as the line's change, and a voided bill takes its dishes with it.
      if (heard.cause === 'loweredQuantity' || (heard.cause === 'bill' && !keepsDishes(db, heard.bill))) return [];
      return heard.lines.map((line) => lineCall(db, line, line));
    case 'billMerged':
      return orderCalls(db, heard.bill, heard.target);
    case 'billVoided':
      return keepsDishes(db, heard.bill) ? [] : orderCalls(db, heard.bill);
    case 'billMoved':
    case 'billRefunded':
      return orderCalls(db, heard.bill);
    default:
      return [];
  }
}

/** Keeps a Druvex kitchen display in step with the bills. A call that fails is not made again. */
export function startDruvexLink(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  const inTurn = createTurnsBySubject();
  /** Platform orders that the display has from here, and that another terminal may have taken as well. */
  const unconfirmed = new Map<string, { bill: TransactionV2; display: DruvexClient }>();

  function call(display: DruvexClient, { orderId, send }: DisplayCall): void {
    void inTurn(orderId, () => send(display).catch((error) => console.warn('Druvex KDS update failed:', error)));
  }

  /** Where the other's record has taken this one's place, the display lists the dishes under both receipt numbers. */
  function withdrawDoubledOrders(): void {
    for (const [orderId, { bill, display }] of unconfirmed) {
      const standing = db.get('TransactionV2', orderId);
      if (standing?.synced === false) continue;
      unconfirmed.delete(orderId);
      if (!standing || standing.receiptNo === bill.receiptNo) continue;
      call(display, { orderId, send: () => display.updateKDSOrder(bill, { ...bill, status: 'Voided' }) });
    }
  }

  function report(heard: Announcement): void {
    const { webHookData, generalSetting } = store.getState();
    const { isActive, endpoint } = webHookData.druvexKDSSettings;
    if (!isActive || !endpoint || !('bill' in heard)) return;
    if (heard.bill.grabOutletId && !generalSetting.isEnabled_printKp_platformIntegration) return;
    const calls = callsFor(db, heard);
    if (calls.length === 0) return;
    if (!(heard.type === 'linesSent' ? backend.isAppOnline() : backend.requireOnline())) return;

    const display = createDruvexClient(terminal, endpoint);
    for (const one of calls) call(display, one);
    if (heard.type === 'linesSent' && heard.origin === 'grab')
      unconfirmed.set(heard.bill.id, { bill: heard.bill, display });
  }

  return stopAll(onAnnouncements(terminal, report), db.onChange('TransactionV2', withdrawDoubledOrders));
}
