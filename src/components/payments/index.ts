export { PaymentMethodCard } from './PaymentMethodCard';
export { Tile, TileGrid } from './Tile';
