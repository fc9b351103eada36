/*
 * Draws an item for the two sortable layouts, as a wide row or as a small tile. Both get their
 * data and button props from useItemButton and borrow price, stock and badge from the plain card,
 * so they differ from it mainly in arrangement. The tile adds a name that can run along when it is
 * too long.
 */
import { memo } from 'react';
import { classNames } from '@/components/classNames';
import { AppIcon } from '@/resources/icons';
import { ItemPicture } from '../../ItemPicture';
import { ItemStock, OrderedBadge } from '../ItemCard';
import card from '../ItemCard.module.css';
import { ItemPrice } from '../ItemPrice';
import { type ItemButtonProps, useItemButton } from '../useItemButton';
import styles from './sortable.module.css';

export const ItemDraggableRow = memo(function ItemDraggableRow(props: ItemButtonProps) {
  const { item, stockQty, hasPicture, figuresId, button } = useItemButton(props);
  // Unlike the plain card, a missing item leaves nothing here, since the SortableEntry around it
  // still holds the place in the list.
  if (!item) return null;
  return (
    <button type="button" className={classNames(card.card, styles.row)} {...button}>
      {hasPicture ? <ItemPicture item={item} className={styles.rowPicture} /> : <span className={styles.accent} />}
      <span className={classNames(card.name, styles.rowName)}>{item.titleName}</span>
      <span id={figuresId} className={styles.rowFigures}>
        <ItemPrice item={item} />
        <ItemStock item={item} stockQty={stockQty} />
        <OrderedBadge qty={props.selectedItemQty} />
      </span>
      <AppIcon icon="GripVertical" size={22} className={styles.grip} />
    </button>
  );
});

/** Only a name that does not fit is animated. */
function watchOverflow(line: HTMLElement) {
  // The observer reports once at the start and again when the line's width changes, so turning the
  // screen is covered too.
  const observer = new ResizeObserver(() => {
    // A text 130 wide in a line of 100 gives 30: data-overflows becomes "true" and --overflow
    // 30px, the distance still hidden. A text of 80 gives -20 and "false".
    const overflow = (line.firstElementChild?.scrollWidth ?? 0) - line.clientWidth;
    line.dataset.overflows = String(overflow > 0);
    line.style.setProperty('--overflow', `${overflow}px`);
  });
  observer.observe(line);
  // React calls a function returned from a ref callback when the element goes away, so the
  // observer does not outlive its line.
  return () => observer.disconnect();
}

/**
 * A new text changes the key and replaces the line, which starts a new measurement. The observer
 * alone would miss it, because a longer name does not alter the size of the line it watches.
 */
function Marquee({ text }: { text: string }) {
  return (
    <span className={styles.marquee}>
      <span key={text} ref={watchOverflow}>
        <span>{text}</span>
      </span>
    </span>
  );
}

/**
 * The tile has no stock figure, unlike the row. For an item with both price and quantity open,
 * ItemPrice is given a copy with isOpenQuantity off, so the calculator sign remains and the scale
 * is dropped, while the item itself is left untouched.
 */
export const ItemDraggableGridTile = memo(function ItemDraggableGridTile(props: ItemButtonProps) {
  const { item, hasPicture, figuresId, button } = useItemButton(props);
  if (!item) return null;
  return (
    <button type="button" className={classNames(card.card, styles.tile)} {...button}>
      {hasPicture && <ItemPicture item={item} className={styles.tilePicture} />}
      {hasPicture ? (
        <Marquee text={item.titleName} />
      ) : (
        <span className={classNames(card.lines, styles.tileName)}>{item.titleName}</span>
      )}
      <span id={figuresId} className={styles.tileFigures}>
        {/* There is room for one sign only. */}
        <ItemPrice item={item.isOpenItem ? { ...item, isOpenQuantity: false } : item} />
        <OrderedBadge qty={props.selectedItemQty} />
      </span>
    </button>
  );
});
