/*
 * Leads through the adding of an item in up to three steps, of which one is drawn at a time: price
 * keypad, sheet, quantity keypad. The draft and the typed price live here and not in the steps, so
 * they outlast the change from one to the next. All ways of confirming end in `add`, which joins
 * them into one call of `addItem`.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useOutletStock } from '@/catalogue/hooks/useOutletStock';
import { PriceInputKeypadModal, QtyInputKeypadModal } from '@/components/keypads';
import type { ItemV2 } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAddItem } from '@/ordering/hooks/useAddItem';
import { useScheduledPrice } from '@/sales/hooks/useScheduledPrice';
import { isOutOfStock } from '@/sales/rules/stock';
import { ItemDetailsModal, type ItemDraft } from './ItemDetailsModal';
import { ItemPricePill } from './ItemPricePill';

const NEW_DRAFT: ItemDraft = { qty: 1, noteRemarks: '', modifiers: [] };

/** Adds an item with modifiers and a note. An open price is asked before the sheet, an open quantity after it. */
export function ItemDetails({ item, onClose }: { item: ItemV2; onClose: () => void }) {
  const { t } = useTranslation();
  const addItem = useAddItem();
  const currentPrice = useScheduledPrice(item);
  // For an item with a stock count this also caps the stepper, and never below 0: a stock of -2
  // gives a maximum of 0. Other items get no maximum.
  const stockQty = useOutletStock(item.id);
  const [step, setStep] = useState(item.isOpenItem ? 'price' : 'sheet');
  const [draft, setDraft] = useState(NEW_DRAFT);
  // Stays undefined unless a price was typed. The pill then falls back to the current price, and
  // `addItem` receives no price of its own.
  const [openPrice, setOpenPrice] = useState<number>();

  function add(qty: number) {
    addItem({ ...draft, itemId: item.id, qty, price: openPrice });
  }

  // A quantity below 1 adds nothing, yet the sheet closes after the notice. An open quantity
  // leaves early for the keypad and so skips the close. An item that also has an open price does
  // not take that path and is added with the quantity of the sheet.
  function confirm() {
    if (draft.qty < 1) showNotice({ title: t('notifier.noQuantity'), alertType: 'error' });
    else if (item.isOpenQuantity && !item.isOpenItem) return setStep('quantity');
    else add(draft.qty);
    onClose();
  }

  const keypad = { isOpen: true, description: item.titleName, onClose: onClose };
  if (step === 'price') {
    const takePrice = (price: number) => {
      setOpenPrice(price);
      setStep('sheet');
    };
    return <PriceInputKeypadModal {...keypad} initialPrice={currentPrice} onConfirm={takePrice} />;
  }
  // The keypad's number goes straight to `add` and replaces the quantity of the draft, while note
  // and modifiers are kept.
  if (step === 'quantity') return <QtyInputKeypadModal {...keypad} basePrice={currentPrice} onConfirm={add} />;
  return (
    <ItemDetailsModal
      isMode="add"
      itemData={{ ...item, itemId: item.id }}
      price={<ItemPricePill amount={openPrice ?? currentPrice} isOpenPrice={item.isOpenItem} />}
      isOutOfStock={isOutOfStock(item, stockQty)}
      maximum={item.hasStockCount ? Math.max(0, stockQty) : undefined}
      draft={draft}
      onChange={setDraft}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}
