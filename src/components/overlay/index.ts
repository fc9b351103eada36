export { KitchenPill } from './KitchenPill';
export { layerElement, Overlay } from './Overlay';
