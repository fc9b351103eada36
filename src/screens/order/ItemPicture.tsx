import { AnimationView } from '@/components/animation';
import { classNames } from '@/components/classNames';
import { ItemImage } from '@/components/pictures';
import type { ItemV2 } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { ITEM_FRAME } from '@/ordering/rules/menuLayout';
import { ITEM_PLACEHOLDER_LOTTIE_DARK, ITEM_PLACEHOLDER_LOTTIE_LIGHT } from '@/resources/animations';
import styles from './ItemPicture.module.css';

const PLACEHOLDER = (
  <AnimationView
    source={ITEM_PLACEHOLDER_LOTTIE_LIGHT}
    darkSource={ITEM_PLACEHOLDER_LOTTIE_DARK}
    style={{ width: '70%', height: '70%' }}
    speed={0.6}
    autoPlay
    loop
  />
);

interface ItemPictureProps {
  /** Missing for a line whose item has left the catalogue. */
  item: Pick<ItemV2, 'id' | 'imageUrl' | 'boxColor'> | undefined;
  /** Gives it its size. */
  className?: string;
}

/** The item's picture where the menu shows pictures, else a block in its colour. */
export function ItemPicture({ item, className }: ItemPictureProps) {
  const showsPictures = useAppSelector((state) => state.displaySettings.itemFrameType_id === ITEM_FRAME.pictures);
  const backgroundColor = showsPictures ? undefined : item?.boxColor.trim();
  return (
    <span className={classNames(styles.frame, className)} style={{ backgroundColor }}>
      {showsPictures && (
        <ItemImage itemId={item?.id} imageUrl={item?.imageUrl} fallback={PLACEHOLDER} className={styles.image} />
      )}
    </span>
  );
}
