export { CachedImage } from './CachedImage';
export { ItemImage } from './ItemImage';
