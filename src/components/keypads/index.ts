export { KeypadDialog } from './KeypadDialog';
export { formatMinorUnitsInput, type KeyEdit, readKeyedAmount } from './keyedText';
export { PriceInputKeypadModal } from './PriceInputKeypadModal';
export { QtyInputKeypadModal } from './QtyInputKeypadModal';
export { useBarcodeScanner } from './useBarcodeScanner';
