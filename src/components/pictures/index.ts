export { ItemImage } from './ItemImage';
