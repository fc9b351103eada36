export { ItemDetails } from './ItemDetails';
export { LineDetails } from './LineDetails';
