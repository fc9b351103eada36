/*
 * Shows the discounts it is given as buttons, or an empty state when there are none. It neither
 * filters nor applies them.
 */
import { useTranslation } from 'react-i18next';
import { type DiscountOption, isCustomDiscount } from '@/ordering/rules/discountOffer';
import { EmptyState } from '../surfaces';
import styles from './discounts.module.css';

interface DiscountOptionsProps {
  options: readonly DiscountOption[];
  /**
   * Gets custom options as well, which carry the extra label. The caller has to ask for their
   * value before applying them.
   */
  onPick: (option: DiscountOption) => void;
}

/** The back office's discounts as cards in two columns. */
export function DiscountOptions({ options, onPick }: DiscountOptionsProps) {
  const { t } = useTranslation();
  if (options.length === 0) return <EmptyState icon="FolderOpen" title={t('discount.noDiscount')} />;
  return (
    <div className={styles.options}>
      {options.map((option) => (
        <button key={option.subFuncId} type="button" className={styles.option} onClick={() => onPick(option)}>
          <span className={styles.title}>{option.funcTitle}</span>
          {isCustomDiscount(option) && <span className={styles.custom}>{t('discount.custom')}</span>}
        </button>
      ))}
    </div>
  );
}
