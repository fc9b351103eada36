/*
 * Draws lines of a bill for reading, with the heading row above them and the placeholder for a
 * bill without lines. A line is computed from its row alone: name, quantity and price come first,
 * then one small fact each for a discount, a status that takes the line off the bill, the sales
 * category, a note and the modifiers. Heading and line share one column class, so a change to the
 * columns touches both. No state is kept here, and taps are left to whatever wraps the line.
 */
import { useTranslation } from 'react-i18next';
import { formatMoney } from '@/core/money';
import { type CartListRow, discountedSubtotal } from '@/ordering/rules/cartRows';
import { SHOPPING_BAG_LOTTIE_DARK, SHOPPING_BAG_LOTTIE_LIGHT } from '@/resources/animations';
import { AppIcon, type IconName } from '@/resources/icons';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { pricedModifiers } from '@/sales/rules/modifiers';
import { Amount } from '../amounts';
import { AnimationView } from '../animation';
import { classNames } from '../classNames';
import { EmptyState } from '../surfaces';
import styles from './CartListItem.module.css';

/**
 * Keyed by row status, with translation keys as values. A status that is missing here counts as
 * still on the bill.
 */
const GONE_TEXTS = {
  Voided: 'transaction.status.itemVoided',
  Transferred: 'transaction.status.itemTransferred',
} as const;

/**
 * The children are typed as a string, so an amount has to be formatted before it is passed in.
 */
function Fact({ icon, className, children }: { icon: IconName; className?: string; children: string }) {
  return (
    <span className={classNames(styles.fact, className)}>
      <AppIcon icon={icon} size={13} />
      {children}
    </span>
  );
}

interface CartListItemProps {
  /** From `toCartListRow`. */
  cartItemData: CartListRow;
  showSalesType?: boolean;
  /** Whether a line that is still in the cart says so. */
  marksUnsent?: boolean;
  className?: string;
}

/** One line of a bill, to be read: what it is, how many, how much. */
export function CartListItem(props: CartListItemProps) {
  const { cartItemData: row, showSalesType = true, marksUnsent = true, className } = props;
  const { t } = useTranslation();
  // Every amount on the line goes through this, so price, struck subtotal, discount and modifier
  // prices all show the currency of the row.
  const money = (amount: number) => formatMoney(amount, row.currency);
  // This is the price after the item discount. The full subtotal appears as well, struck through,
  // only while `itemDiscAmount` is above zero.
  const price = money(discountedSubtotal(row));
  // The two comparisons narrow the status to the keys of `GONE_TEXTS`. For any other status the
  // result is undefined, which drops both the `gone` style and the fact with the Ban icon.
  const goneText = row.status === 'Voided' || row.status === 'Transferred' ? GONE_TEXTS[row.status] : undefined;
  return (
    <span className={classNames(styles.columns, styles.line, goneText && styles.gone, className)}>
      <span className={styles.title} data-figures={`${row.qty} ${price}`}>
        {marksUnsent && !row.isSent && <AppIcon icon="ShoppingCart" size={14} />}
        {row.titleName}
      </span>
      <Amount className={styles.qty}>{row.qty}</Amount>
      <Amount className={styles.price}>{price}</Amount>
      {row.itemDiscAmount > 0 && (
        <>
          <Fact icon="Tag" className={styles.discount}>
            {row.itemDiscFeat === DISCOUNT.amount ? money(row.itemDiscParam) : `${row.itemDiscParam}%`}
          </Fact>
          <Amount className={styles.struck}>{money(row.subtotal)}</Amount>
        </>
      )}
      {goneText && <Fact icon="Ban">{t(goneText)}</Fact>}
      {showSalesType && row.salesCategoryName && <Fact icon="ShoppingBag">{row.salesCategoryName}</Fact>}
      {row.noteRemarks && <Fact icon="StickyNote">{row.noteRemarks}</Fact>}
      {pricedModifiers(row).map(({ name, price }, place) => (
        <Fact key={place} icon="Plus" className={styles.modifier}>
          {price > 0 ? `${name} (+${money(price)})` : name}
        </Fact>
      ))}
    </span>
  );
}

export function CartListHeader({ className }: { className?: string }) {
  const { t } = useTranslation();
  return (
    <div className={classNames(styles.columns, styles.header, className)}>
      <span>{t('itemDetails.items')}</span>
      <span className={styles.qty}>{t('itemDetails.qty')}</span>
      <span className={styles.price}>{t('itemDetails.price')}</span>
    </div>
  );
}

/**
 * Loading and empty differ only in the title, so the animation stays in place when loading ends
 * with nothing to list.
 */
export function EmptyCartView({ isLoading }: { isLoading?: boolean }) {
  const { t } = useTranslation();
  const bag = (
    <AnimationView
      source={SHOPPING_BAG_LOTTIE_LIGHT}
      darkSource={SHOPPING_BAG_LOTTIE_DARK}
      style={{ width: 60, height: 60 }}
      speed={0.5}
      autoPlay
      loop
    />
  );
  return <EmptyState icon={bag} title={t(isLoading ? 'network.loading' : 'itemDetails.cartEmpty')} />;
}
