import { type ReactNode, useState } from 'react';
import { useItemImage } from '@/catalogue/hooks/useItemImage';
import { toImageDataUri } from '@/catalogue/rules/pictureData';
import { useRecord } from '@/core/database';
import { CachedImage } from './CachedImage';

interface ItemImageProps {
  /** The picture of this item comes first. Without an item, `imageBase64` does. */
  itemId?: string;
  imageBase64?: string | null;
  imageUrl?: string | null;
  /** When there is no picture, or it does not load. */
  fallback?: ReactNode;
  /** Gives the picture its size. */
  className?: string;
}

/** The address comes from the back end. A path would open a file here, or sign this machine in at a foreign host. */
const FOREIGN_ADDRESS = /^(https?|data):/i;

function PlainImage({ imageBase64, imageUrl, fallback, className }: ItemImageProps) {
  const address = imageUrl?.trim() ?? '';
  const source = toImageDataUri(imageBase64 ?? '') || (FOREIGN_ADDRESS.test(address) && address);
  const [failed, setFailed] = useState<string>();
  if (!source || source === failed) return fallback;
  return <CachedImage source={source} className={className} onFailure={() => setFailed(source)} />;
}

function CachedItemImage({ itemId, fingerprint, ...rest }: ItemImageProps & { itemId: string; fingerprint: string }) {
  const { source, onFailure } = useItemImage(itemId, fingerprint);
  if (source === undefined) return <span className={rest.className} />;
  if (source === null) return <PlainImage {...rest} />;
  return <CachedImage source={source} className={rest.className} onFailure={onFailure} />;
}

export function ItemImage({ itemId, ...rest }: ItemImageProps) {
  const fingerprint = useRecord('ItemV2', itemId, ['imageFingerprint'])?.imageFingerprint ?? '';
  if (!itemId) return <PlainImage {...rest} />;
  return <CachedItemImage key={`${itemId} ${fingerprint}`} itemId={itemId} fingerprint={fingerprint} {...rest} />;
}
