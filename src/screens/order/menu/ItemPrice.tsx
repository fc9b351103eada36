import { useTranslation } from 'react-i18next';
import type { ItemV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useMoneySettings } from '@/core/money/useMoneySettings';
import { useAppSelector } from '@/core/store';
import { AppIcon } from '@/resources/icons';
import { useScheduledPrice } from '@/sales/hooks/useScheduledPrice';
import styles from './ItemCard.module.css';

/** The price as it is this minute, with the signs of an open quantity and an open price; or that there is none left. */
export function ItemPrice({ item }: { item: ItemV2 }) {
  const { t } = useTranslation();
  useMoneySettings();
  const price = useScheduledPrice(item);
  const showsPrices = useAppSelector((state) => state.displaySettings.enableDisplayPrice);
  if (item.isSoldOut) return <span className={styles.price}>{t('kds.board.soldOutShort')}</span>;
  const isShown = showsPrices && (!item.isOpenItem || price > 0);
  if (!isShown && !item.isOpenItem) return null;
  return (
    <span className={styles.price}>
      {isShown && formatMoney(price)}
      {isShown && item.isOpenQuantity && <AppIcon icon="Scale" size={16} />}
      {item.isOpenItem && <AppIcon icon="Calculator" size={18} />}
    </span>
  );
}
