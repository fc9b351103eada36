import { useId } from 'react';
import { useOutletStock } from '@/catalogue/hooks/useOutletStock';
import { useLongPress } from '@/components/gestures';
import { useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { ITEM_FRAME } from '@/ordering/rules/menuLayout';
import { isOutOfStock } from '@/sales/rules/stock';
import type { ItemPresses } from './ItemPresses';

export interface ItemButtonProps extends Partial<ItemPresses> {
  itemId: string;
  /** On the open bill and in its cart. */
  selectedItemQty: number;
}

/** For an item in any layout. It follows its own record and stock, so that nothing else renders when they change. */
export function useItemButton({ itemId, selectedItemQty, handlePress, handleLongPress }: ItemButtonProps) {
  const figuresId = useId();
  const item = useRecord('ItemV2', itemId);
  const stockQty = useOutletStock(itemId);
  const hasPicture = useAppSelector((state) => state.displaySettings.itemFrameType_id !== ITEM_FRAME.none);
  const isOut = isOutOfStock(item, stockQty);
  const gestures = useLongPress({
    onPress: () => item && !isOut && handlePress?.(item),
    onLongPress: handleLongPress && (() => item && handleLongPress(item)),
  });
  const button = {
    'aria-label': item?.titleName,
    'aria-describedby': figuresId,
    'aria-disabled': isOut,
    // It still takes the tap, which says why nothing was added.
    'data-sold-out': item?.isSoldOut === true,
    'data-ordered': selectedItemQty > 0,
    ...gestures,
  };
  return { item, stockQty, hasPicture, figuresId, button };
}
