import { toPageUrl } from '@/core/desktop';
import { classNames } from '../classNames';
import styles from './pictures.module.css';

interface CachedImageProps {
  /** A local file, a web address or a data URI. */
  source: string;
  onFailure?: () => void;
  className?: string;
}

/** A picture that covers its box. It only adorns: what it shows stands in words beside it. */
export function CachedImage({ source, onFailure, className }: CachedImageProps) {
  return (
    <img
      src={toPageUrl(source)}
      alt=""
      decoding="async"
      draggable={false}
      className={classNames(styles.picture, className)}
      onError={onFailure}
    />
  );
}
