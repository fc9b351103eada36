/*
 * Decides what a tap or a long press on an item leads to: adding it at once, or opening its
 * details, a price keypad or a quantity keypad. The rules in itemPress choose the outcome, and
 * useItemPresses either calls addItem or sends the item through a ref to ItemDialogs. That
 * component alone holds the pending item, so the caller must render the returned dialogs element
 * for a dialog to appear.
 */
import { type Ref, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { PriceInputKeypadModal, QtyInputKeypadModal } from '@/components/keypads';
import type { ItemV2 } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { useAddItem } from '@/ordering/hooks/useAddItem';
import { type ItemDialog, outcomeOfLongPress, outcomeOfTap } from '@/ordering/rules/itemPress';
import { useScheduledPrice } from '@/sales/hooks/useScheduledPrice';
import { resolveScheduledPrice } from '@/sales/rules/scheduledPrice';
import { BillScope } from '../BillScope';
import { ItemDetails } from '../details';

/** What every layout of the menu does with a pressed item. Both functions keep their identity. */
export interface ItemPresses {
  handlePress(item: ItemV2): void;
  handleLongPress(item: ItemV2): void;
}

interface Pending {
  item: ItemV2;
  dialog: ItemDialog;
}

/**
 * The ref carries this function instead of a DOM element.
 */
type Opener = (pending: Pending) => void;

function PendingDialog({ item, dialog, onClose }: Pending & { onClose: () => void }) {
  const addItem = useAddItem();
  const currentPrice = useScheduledPrice(item);
  const keypad = { isOpen: true, description: item.titleName, onClose: onClose };

  // The entered price goes along with the item here, whereas a quantity is added without a price
  // of its own.
  function addAt(price: number) {
    addItem({ itemId: item.id, qty: 1, price });
    onClose();
  }

  if (dialog === 'details') return <ItemDetails item={item} onClose={onClose} />;
  if (dialog === 'price') return <PriceInputKeypadModal {...keypad} initialPrice={currentPrice} onConfirm={addAt} />;
  return (
    <QtyInputKeypadModal {...keypad} basePrice={currentPrice} onConfirm={(qty) => addItem({ itemId: item.id, qty })} />
  );
}

/** It holds the state itself, so that opening a dialog does not render the menu. */
function ItemDialogs({ ref }: { ref: Ref<Opener> }) {
  const [pending, setPending] = useState<Pending>();
  // Publishes the state setter as the ref's value. Until ItemDialogs has mounted the ref is null,
  // and the optional calls below then do nothing.
  useImperativeHandle(ref, () => setPending, []);
  // The key gives a dialog for another item fresh state, so nothing typed for the previous one
  // carries over.
  return pending && <PendingDialog key={pending.item.id} {...pending} onClose={() => setPending(undefined)} />;
}

/** The press rules, and the element that shows the dialogs they open. */
export function useItemPresses() {
  const { store, now } = useTerminal();
  const addItem = useAddItem();
  const open = useRef<Opener>(null);

  // The memo keeps the handlers stable for memoised entries. It also keeps the dialogs element the
  // same, which lets React skip it when the menu renders again.
  return useMemo(() => {
    const presses: ItemPresses = {
      handlePress(item) {
        // The price is worked out at the moment of the tap, so a scheduled change since the last
        // render already counts.
        const outcome = outcomeOfTap(item, resolveScheduledPrice(item, now()));
        if (outcome === 'add') addItem({ itemId: item.id, qty: 1 });
        else open.current?.({ item, dialog: outcome });
      },
      handleLongPress(item) {
        // Reading the setting from the store at press time avoids a subscription, which would
        // render the menu and need new handlers when the setting changes. A long press without an
        // outcome does nothing.
        const dialog = outcomeOfLongPress(item, store.getState().generalSetting.isEnabled_itemDetailsOnLongPress);
        if (dialog) open.current?.({ item, dialog });
      },
    };
    const dialogs = (
      <BillScope>
        <ItemDialogs ref={open} />
      </BillScope>
    );
    return { presses, dialogs };
  }, [store, now, addItem]);
}
