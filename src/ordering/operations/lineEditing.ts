import type { Seller } from '@/sales/operations/bills';
import { type CartLineEdit, deleteCartListItem, updateCartListItem } from '@/sales/operations/cart';
import { updateTransItem } from '@/sales/operations/orderLines';

export type LineEditOutcome = 'updated' | 'removed' | 'sentLineUpdated' | 'sentLineVoided';

/** What the details sheet does with a line. Its discount stays on all units that are left. */
export function applyLineEdit(terminal: Seller, edit: CartLineEdit & { isSent: boolean }): LineEditOutcome {
  if (edit.isSent) {
    updateTransItem(terminal, edit, edit.qty || undefined);
    return edit.qty > 0 ? 'sentLineUpdated' : 'sentLineVoided';
  }
  if (edit.qty > 0) updateCartListItem(terminal, edit, edit.qty);
  else deleteCartListItem(terminal, edit);
  return edit.qty > 0 ? 'updated' : 'removed';
}
