/*
 * Keeps count of the items that a member has left with the outlet. Deposits and redemptions both
 * become a signed quantity for `changeStored`, which checks it against the stored list and saves
 * the new list.
 */
import type { MemberStoredItem } from '@/core/store';
import { SalesError } from '@/sales/rules/salesError';
import { expiryOfDeposit, qtyStored, readStoredItems, withQtyChanged } from '../rules/storedItems';
import { changeMember, type MemberKeeper } from './memberRecords';

type Units = Omit<MemberStoredItem, 'expiryDate'>;

function changeStored(terminal: MemberKeeper, memberId: string, change: MemberStoredItem): void {
  const member = terminal.db.get('Membership', memberId);
  if (!member) throw new SalesError('memberNotFound');
  const items = readStoredItems(member.storedItems);
  // With 2 held, taking 3 would leave -1 and is refused; taking 2 leaves 0, and `withQtyChanged`
  // drops the item.
  if (qtyStored(items, change.itemId) + change.qty < 0) throw new SalesError('badQuantity');
  const storedItems = withQtyChanged(items, change, terminal.now()).map((item) => ({ ...item }));
  changeMember(terminal, member, { storedItems });
}

export function depositItem(terminal: MemberKeeper, memberId: string, { itemId, itemName, qty }: Units): void {
  const expiryDate = expiryOfDeposit(terminal.store.getState().membership.defaultItemExpiryDays, terminal.now());
  changeStored(terminal, memberId, { itemId, itemName, qty, expiryDate });
}

export function redeemItem(terminal: MemberKeeper, memberId: string, units: Units): void {
  // The null expiry is not used: a negative change keeps the held item's own date.
  changeStored(terminal, memberId, { ...units, qty: -units.qty, expiryDate: null });
}
