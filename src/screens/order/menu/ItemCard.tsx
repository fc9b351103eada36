/*
 * Draws one item of the plain grid as a button, and exports the stock figure and the ordered badge
 * that the sortable entries reuse. useItemButton turns the item id into the record, the stock and
 * the button's props, so a card needs no more than an id and a quantity from its list.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ItemV2 } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { ItemPicture } from '../ItemPicture';
import styles from './ItemCard.module.css';
import { ItemPrice } from './ItemPrice';
import { type ItemButtonProps, useItemButton } from './useItemButton';

function StockCount({ stockQty }: { stockQty: number }) {
  const { t } = useTranslation();
  return `${t('itemDetails.stock')}: ${stockQty}`;
}

/**
 * Nothing is rendered when the setting is off, but an uncounted dish at 0 still leaves an empty
 * span in the figures. A quantity of -2 is shown even without a stock count, since the test is for
 * anything other than 0.
 */
export function ItemStock({ item, stockQty }: { item: ItemV2; stockQty: number }) {
  const showsStock = useAppSelector((state) => state.displaySettings.enableDisplayStock);
  if (!showsStock) return null;
  // A 0 on a dish that nobody counts would read as "run out".
  const isCounted = item.hasStockCount || stockQty !== 0;
  return <span className={styles.stock}>{isCounted && <StockCount stockQty={stockQty} />}</span>;
}

export function OrderedBadge({ qty }: { qty: number }) {
  return qty > 0 && <mark className={styles.badge}>{qty}</mark>;
}

/** One tile of the plain grid. */
export const ItemCard = memo(function ItemCard(props: ItemButtonProps) {
  const { item, stockQty, hasPicture, figuresId, button } = useItemButton(props);
  // Just deleted: the list follows in a moment.
  if (!item) return <span />;

  // The description takes the room of a missing picture. With a picture this is false, and for a
  // blank text it is an empty string, so in both cases the span is left out.
  const description = !hasPicture && item.desc.trim();
  return (
    <button type="button" className={styles.card} {...button}>
      {hasPicture && <ItemPicture item={item} className={styles.picture} />}
      <span className={hasPicture ? styles.caption : styles.texts}>
        <span className={styles.name}>{item.titleName}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
      <span id={figuresId} className={styles.figures}>
        <ItemStock item={item} stockQty={stockQty} />
        <ItemPrice item={item} />
        <OrderedBadge qty={props.selectedItemQty} />
      </span>
    </button>
  );
});
