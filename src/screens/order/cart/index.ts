export { CartVariant } from './CartVariant';
export { OpenOrdersModal } from './OpenOrdersModal';
