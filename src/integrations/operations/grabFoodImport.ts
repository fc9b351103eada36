import { SoundPlayer } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { ORDER_ALERT_SOUND } from '@/resources/sounds';
import { i18n } from '@/resources/texts';
import { completeTransaction_grabfood } from '@/sales/operations/grabFood';
import { GRABFOOD, type GrabFoodOrder, grabFoodBillIdOf } from '@/sales/rules/grabFood';
import { recentWindowStart } from '@/sync/operations/bills/billTraffic';
import { namesOfOrder, namesOfStoredOrder } from '../rules/grabFoodOrders';

/** Somebody has to enter something by hand, and may be away from the screen. */
const BANNER_MS = 60_000;

function warnOfOrder(name: string, description: string): void {
  showNotice({ title: `${GRABFOOD} ${name}`, description, alertType: 'warn', duration: BANNER_MS });
}

export const warnOfUnreadableOrder = (name: string) =>
  warnOfOrder(name, i18n.t('notifier.orderUnreadable', { order: name }));

/** Other versions give such a bill any id, so theirs are known by the order's number. */
function wasRecordedByNumber({ db, store, now }: Terminal, orderNumber: string): boolean {
  const outletId = store.getState().generalSetting.selectedOutlet_id;
  return db
    .query('TransactionV2')
    .where('outletId == $0 AND startDatetime >= $1', outletId, recentWindowStart(now()).toDate())
    .where('grabDetails CONTAINS $0', 'order_number')
    .select(['id', 'grabDetails'])
    .all()
    .some(({ id, grabDetails }) => {
      const stored = namesOfStoredOrder(grabDetails);
      return stored.number === orderNumber && id !== grabFoodBillIdOf(stored.id);
    });
}

/** Records the order as a paid bill, unless this terminal holds one for it. */
export function importOrder(terminal: Terminal, order: GrabFoodOrder): void {
  const { id, number } = namesOfOrder(order);
  if (terminal.db.get('TransactionV2', grabFoodBillIdOf(id))) return;
  if (number && wasRecordedByNumber(terminal, number)) return;

  const { receiptNo, transactionRemark: leftOut } = completeTransaction_grabfood(terminal, order);
  if (terminal.store.getState().generalSetting.isEnabled_printKp_platformIntegration) {
    SoundPlayer.playAsset(ORDER_ALERT_SOUND);
  }
  if (leftOut) warnOfOrder(receiptNo, leftOut);
}
