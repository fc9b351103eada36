import type { ReactNode } from 'react';
import { looksLikeBase64Image } from '@/catalogue/rules/pictureData';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import { swallowSecondTap, useLongPress } from '../gestures';
import { ItemImage } from '../pictures';
import styles from './tiles.module.css';

interface TileProps {
  icon: IconName;
  /** Base64 or an address. The icon stands in when it does not load. */
  picture?: string;
  title: string;
  isSelected?: boolean;
  disabled?: boolean;
  /** It is chosen but cannot serve; the remark says why. */
  hasProblem?: boolean;
  onPress(): void;
  onLongPress?(): void;
  /** Under the title. */
  children?: ReactNode;
  /** In small type at the foot. It is read as the reason while the tile is disabled. */
  remark?: string;
}

/** One choice at the checkout: a payment method, a voucher, something that a member can do. */
export function Tile({
  icon,
  picture = '',
  title,
  isSelected = false,
  disabled,
  hasProblem,
  children,
  remark,
  onPress,
  onLongPress,
}: TileProps) {
  const symbol = <AppIcon icon={icon} size={30} className={styles.icon} />;
  const source = looksLikeBase64Image(picture) ? { imageBase64: picture } : { imageUrl: picture };
  // A double tap would choose it and take it off again.
  function press() {
    swallowSecondTap();
    onPress();
  }
  return (
    <button
      type="button"
      className={styles.tile}
      aria-pressed={isSelected}
      data-problem={hasProblem}
      disabled={disabled}
      {...useLongPress({ onPress: press, onLongPress })}
    >
      {picture ? <ItemImage {...source} fallback={symbol} className={styles.picture} /> : symbol}
      <span className={styles.title}>{title}</span>
      {children}
      {remark && <span className={styles.remark}>{remark}</span>}
      {isSelected && <AppIcon icon="CircleCheck" size={20} className={styles.check} />}
    </button>
  );
}

/** Tiles, four abreast. */
export function TileGrid({ className, children }: { className?: string; children: ReactNode }) {
  return <div className={classNames(styles.grid, className)}>{children}</div>;
}
