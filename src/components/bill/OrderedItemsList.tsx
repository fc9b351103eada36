/*
 * Shows the open bill as a list of rows that swipe to reveal actions for discounting and removing.
 * The list component owns which row is revealed and which line is being discounted, both as ids,
 * and the rows report back through callbacks. `onEditLine` decides the mode: with it, lines can be
 * tapped and removed, and discounts are taken off through the line actions; without it, only
 * discounts can change, through the hook that also handles payments. When lines are added, the
 * list scrolls to its end.
 */
import { memo, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChangePaidAmount } from '@/checkout/hooks/usePayments';
import { useAppSelector } from '@/core/store';
import { useLineActions } from '@/ordering/hooks/useLineActions';
import { useOpenLines } from '@/ordering/hooks/useOpenBill';
import { useRecentBillsRefresh } from '@/ordering/hooks/useRecentBillsRefresh';
import { type CartListRow, lastTouched, listRows, showsSalesType } from '@/ordering/rules/cartRows';
import { mayDiscount } from '@/ordering/rules/discountOffer';
import { AppIcon } from '@/resources/icons';
import { attempt } from '@/sales/hooks/attempt';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { swallowSecondTap } from '../gestures';
import { type ListHandle, VirtualList } from '../lists';
import { CartListHeader, CartListItem, EmptyCartView } from './CartListItem';
import { ItemDiscountModal } from './ItemDiscountModal';
import styles from './OrderedItemsList.module.css';
import { SwipeRow } from './SwipeRow';

const ROW_HEIGHT = 58;

interface OrderedItemsListProps {
  /** Leaves out the lines that are still in the cart. */
  isOrderedItemsOnly?: boolean;
  /** Lets lines be tapped and removed; without it, as at the checkout, they can only be discounted. Keep its identity. */
  onEditLine?: (lineId: string) => void;
}

interface RowProps extends Pick<OrderedItemsListProps, 'onEditLine'> {
  row: CartListRow;
  showSalesType: boolean;
  canDiscountItems: boolean;
  isLastTouched: boolean;
  isRevealed: boolean;
  /**
   * Called with undefined to hide the actions again.
   */
  onReveal: (lineId: string | undefined) => void;
  onPickDiscount: (lineId: string) => void;
}

function CartItemSwipeActions({ row, canDiscountItems, onEditLine, onReveal, onPickDiscount }: RowProps) {
  const { t } = useTranslation();
  const { removeLine, removeLineDiscount } = useLineActions();
  const { removeItemDiscount } = useChangePaidAmount();
  // The same button needs a different operation in each mode, and the presence of `onEditLine` is
  // the only sign of which one applies.
  const removeDiscount = onEditLine ? removeLineDiscount : removeItemDiscount;
  const isDiscounted = row.itemDiscAmount > 0;

  // Wraps the work of a button into its click handler. The second tap is swallowed first, because
  // hiding the actions or opening a dialog puts something else under the finger. The row is closed
  // before the work runs, whatever comes of it.
  const press = (work: () => void) => () => {
    swallowSecondTap();
    onReveal(undefined);
    attempt(work);
  };
  // A discounted line loses its discount at once. Any other line only reports its id, and the list
  // then opens the dialog.
  const toggleDiscount = () => (isDiscounted ? removeDiscount(row) : onPickDiscount(row.id));

  return (
    <>
      <button
        type="button"
        disabled={!canDiscountItems || !row.isDiscountable}
        className={isDiscounted ? styles.removing : styles.discounting}
        onClick={press(toggleDiscount)}
      >
        <AppIcon icon={isDiscounted && onEditLine ? 'X' : 'Tag'} size={18} />
        {t(isDiscounted && !onEditLine ? 'discount.remove' : 'discount.title')}
      </button>
      {onEditLine && (
        <button type="button" className={styles.removing} onClick={press(() => removeLine(row))}>
          <AppIcon icon="Ban" size={18} />
          {t(row.isSent ? 'actions.void' : 'actions.delete')}
        </button>
      )}
    </>
  );
}

/**
 * The memo helps only while the props keep their identity. The two callbacks from the list are
 * state setters, which React keeps stable; `onEditLine` has to be kept stable by the caller, or
 * every row renders again with the list.
 */
const Row = memo(function Row(props: RowProps) {
  const { row, showSalesType, isLastTouched, isRevealed, onReveal, onEditLine } = props;
  const { t } = useTranslation();
  return (
    <SwipeRow
      actionsLabel={`${t('menuFuncOptions.mainTitle')}: ${row.titleName}`}
      actions={<CartItemSwipeActions {...props} />}
      isMarked={isLastTouched}
      isRevealed={isRevealed}
      onReveal={(shows) => onReveal(shows ? row.id : undefined)}
      onPress={onEditLine && (() => onEditLine(row.id))}
    >
      <CartListItem cartItemData={row} showSalesType={showSalesType} className={styles.line} />
    </SwipeRow>
  );
});

/**
 * Follows additions only. Going from 0 to 5 lines scrolls to the end, 5 to 4 leaves the position
 * alone, and 4 to 5 scrolls again.
 */
function useEndInSight(count: number) {
  const list = useRef<ListHandle>(null);
  const lastCount = useRef(0);
  // A layout effect runs before the browser paints, so the scroll is requested before the new row
  // is first seen.
  useLayoutEffect(() => {
    if (count > lastCount.current) list.current?.scrollToEnd();
    // Must be stored when the count shrinks as well; otherwise 5, 4, 5 would not count as growth.
    lastCount.current = count;
  }, [count]);
  return list;
}

/** The lines of the open bill, newest last. It fills the rest of a flex column. */
export function OrderedItemsList({ isOrderedItemsOnly, onEditLine }: OrderedItemsListProps) {
  const { t } = useTranslation();
  const { cart, sent } = useOpenLines();
  // The empty array is made inside the memo, so it does not cause a new list on each render. New
  // rows arise only when the cart, the sent lines or the mode change.
  const rows = useMemo(() => listRows(isOrderedItemsOnly ? [] : cart, sent), [isOrderedItemsOnly, cart, sent]);
  const salesCategoryName = useAppSelector((state) => state.generalState.salesCategoryName);
  const { effectiveOperator } = useActiveOperator();
  const { isRefreshing, refresh } = useRecentBillsRefresh();
  // One id for the whole list, so revealing a row hides the one revealed before.
  const [revealedId, setRevealedId] = useState<string>();
  const [discountedId, setDiscountedId] = useState<string>();
  const list = useEndInSight(rows.length);

  const lastTouchedId = lastTouched(cart)?.id;
  // Decided once over all rows, so that either every line may show its sales category or none
  // does.
  const showSalesType = showsSalesType(rows, salesCategoryName);
  function renderRow(index: number) {
    const row = rows[index];
    if (!row) return null;
    return (
      <Row
        key={row.id}
        row={row}
        showSalesType={showSalesType}
        canDiscountItems={mayDiscount(effectiveOperator)}
        isLastTouched={row.id === lastTouchedId}
        isRevealed={row.id === revealedId}
        onReveal={setRevealedId}
        onPickDiscount={setDiscountedId}
        onEditLine={onEditLine}
      />
    );
  }

  // The line is looked up afresh on each render, so the dialog works with its current quantity and
  // disappears when the line leaves the list. Without a chosen id nothing matches.
  const discounted = rows.find(({ id }) => id === discountedId);
  return (
    <div className={styles.list}>
      <VirtualList
        ref={list}
        label={t('itemDetails.items')}
        count={rows.length}
        rowHeight={ROW_HEIGHT}
        renderItem={renderRow}
        header={<CartListHeader className={styles.header} />}
        isHeaderStuck
        empty={<EmptyCartView isLoading={isRefreshing} />}
        onRefresh={refresh}
      />
      {discounted && <ItemDiscountModal line={discounted} onClose={() => setDiscountedId(undefined)} />}
    </div>
  );
}
