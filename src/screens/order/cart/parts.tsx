/*
 * Holds the pieces from which the forms of the cart are put together. Each piece reads what it
 * shows from the store, the database or a hook, so the carts pass down little and a change redraws
 * only the pieces that watch it. Choosing an order type writes to the store, while the line being
 * edited is known only to the list that opened it.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { LineTextTicket, OrderedItemsList, totalTexts } from '@/components/bill';
import { DropdownSelect } from '@/components/fields';
import { Notice } from '@/components/surfaces';
import { useQuery, useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { SET_SALES_CATEGORY, useAppDispatch, useAppSelector } from '@/core/store';
import { openBillRows } from '@/sales/rules/totalRows';
import { LineDetails } from '../details';
import styles from './parts.module.css';

/** The order type that new lines get. */
export function SalesCategorySelect() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const selectedId = useAppSelector((state) => state.generalState.salesCategoryId);
  const categories = useQuery((db) => db.query('SalesCategoryV2').where('isActive == true').sort('categoryID'));
  // The ids become strings here because the select works with string values. `selectedId` is
  // turned into a string in the same way below, otherwise the current choice would not match its
  // option.
  const options = categories.map(({ categoryID, categoryName }) => ({ value: `${categoryID}`, label: categoryName }));

  function select(value: string) {
    // The name is looked up again so that id and name reach the store together. A value that
    // matches no option changes nothing.
    const chosen = options.find((option) => option.value === value);
    if (chosen) dispatch(SET_SALES_CATEGORY({ salesCategoryId: value, salesCategoryName: chosen.label }));
  }

  return (
    <DropdownSelect
      options={options}
      value={`${selectedId}`}
      onValueChange={select}
      placeholder={t('displaySettings.pleaseSelect')}
      className={styles.category}
    />
  );
}

export function CartLines() {
  // Clearing the id unmounts `LineDetails`. That matters, since it fills its draft once at
  // mounting: the next line opened then starts with its own values.
  const [editedId, setEditedId] = useState<string>();
  return (
    <>
      <OrderedItemsList onEditLine={setEditedId} />
      {editedId && <LineDetails lineId={editedId} onClose={() => setEditedId(undefined)} />}
    </>
  );
}

/** The lines of a bill that is being split still show all their units. */
function PartlyPaidNotice() {
  const { t } = useTranslation();
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  // Only the list of paid splits is asked for. A missing bill and an empty list both end in `null`
  // below, as a length of 0 is falsy.
  const bill = useRecord('TransactionV2', billId, ['paidSplitTransIds']);
  return bill?.paidSplitTransIds.length ? <Notice icon="ArrowLeftRight">{t('checkout.partlyPaid')}</Notice> : null;
}

export function CartTotals() {
  const { t } = useTranslation();
  const summary = useAppSelector((state) => state.priceSummary);
  // What is called `discount` here is the `paymentPaidAmount` part of the store. It goes to
  // `openBillRows` as the second argument, beside the price summary.
  const discount = useAppSelector((state) => state.paymentPaidAmount);
  return (
    <>
      <PartlyPaidNotice />
      <LineTextTicket lineTexts={totalTexts(openBillRows(summary, discount), t)} isExpandable />
    </>
  );
}

interface CartSummaryProps {
  quantity: number;
  label: string;
  /** Takes the place of the quantity. */
  badge?: ReactNode;
  onPress: () => void;
}

/** What a closed cart shows of itself. A tap opens it. */
export function CartSummary({ quantity, label, badge, onPress }: CartSummaryProps) {
  // The total comes from the store, while the quantity is handed in. `badge` may also be `false`,
  // as the sheet's bar passes it between bumps, and then the quantity is shown. The badge counts
  // as filled only with a quantity above 0 and no replacement.
  const grandTotal = useAppSelector((state) => state.priceSummary.grandTotal);
  return (
    <button type="button" className={styles.summary} onClick={onPress}>
      <span className={styles.badge} data-filled={quantity > 0 && !badge}>
        {badge || <Amount>{quantity}</Amount>}
      </span>
      <span className={styles.summaryLabel}>{label}</span>
      <Amount className={styles.total}>{formatMoney(grandTotal)}</Amount>
    </button>
  );
}
