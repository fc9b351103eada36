/*
 * Lays the menu out as a plain grid by giving MenuList a column count that follows the window, a
 * row height and ItemCard as the entry.
 */
import { useAppSelector } from '@/core/store';
import { gridColumns, ITEM_FRAME } from '@/ordering/rules/menuLayout';
import { useWindowMeasure } from '@/resources/theme';
import { ItemCard } from './ItemCard';
import { type LayoutProps, MenuList } from './MenuList';

/**
 * The height follows the frame setting and not the single item, so an item without a picture still
 * gets 216 while frames are on.
 */
const ROW_HEIGHT = { withPicture: 216, plain: 180 };

export function ItemGridList({ itemIds, presses }: LayoutProps) {
  const columns = useWindowMeasure(gridColumns);
  const isPlain = useAppSelector((state) => state.displaySettings.itemFrameType_id === ITEM_FRAME.none);
  return (
    <MenuList
      itemIds={itemIds}
      columns={columns}
      rowHeight={isPlain ? ROW_HEIGHT.plain : ROW_HEIGHT.withPicture}
      renderItem={(id, qty) => <ItemCard key={id} itemId={id} selectedItemQty={qty} {...presses} />}
    />
  );
}
