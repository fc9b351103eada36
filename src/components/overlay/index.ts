export { layerElement, Overlay } from './Overlay';
