import { memo, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { useOutletStock } from '@/catalogue/hooks/useOutletStock';
import { useLongPress } from '@/components/gestures';
import { useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { ITEM_FRAME } from '@/ordering/rules/menuLayout';
import { isOutOfStock } from '@/sales/rules/stock';
import { ItemPicture } from '../ItemPicture';
import styles from './ItemCard.module.css';
import type { ItemPresses } from './ItemPresses';
import { ItemPrice } from './ItemPrice';

interface ItemCardProps extends ItemPresses {
  itemId: string;
  /** On the open bill and in its cart. */
  selectedItemQty: number;
}

/** One tile. It follows its own item and stock, so that nothing else renders when they change. */
export const ItemCard = memo(function ItemCard({
  itemId,
  selectedItemQty,
  handlePress,
  handleLongPress,
}: ItemCardProps) {
  const { t } = useTranslation();
  const id = useId();
  const item = useRecord('ItemV2', itemId);
  const stockQty = useOutletStock(itemId);
  const hasPicture = useAppSelector((state) => state.displaySettings.itemFrameType_id !== ITEM_FRAME.none);
  const showsStock = useAppSelector((state) => state.displaySettings.enableDisplayStock);
  const isOut = isOutOfStock(item, stockQty);
  const gestures = useLongPress({
    onPress: () => item && !isOut && handlePress(item),
    onLongPress: () => item && handleLongPress(item),
  });
  // Just deleted: the list follows in a moment.
  if (!item) return <span />;

  const description = !hasPicture && item.desc.trim();
  return (
    <button
      type="button"
      aria-label={item.titleName}
      aria-describedby={id}
      aria-disabled={isOut}
      data-ordered={selectedItemQty > 0}
      className={styles.card}
      {...gestures}
    >
      {hasPicture && <ItemPicture item={item} className={styles.picture} />}
      <span className={hasPicture ? styles.caption : styles.texts}>
        <span className={styles.name}>{item.titleName}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
      <span id={id} className={styles.figures}>
        {showsStock && <span className={styles.stock}>{`${t('itemDetails.stock')}: ${stockQty}`}</span>}
        <ItemPrice item={item} />
        {selectedItemQty > 0 && <mark className={styles.badge}>{selectedItemQty}</mark>}
      </span>
    </button>
  );
});
