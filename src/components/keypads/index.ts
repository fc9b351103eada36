export { KeypadDialog } from './KeypadDialog';
export { keepScansOffButtons, watchHandTyping } from './keyBursts';
export { formatMinorUnitsInput, type KeyEdit, readKeyedAmount } from './keyedText';
export { PinEntry, usePin } from './PinEntry';
export { PriceInputKeypadModal } from './PriceInputKeypadModal';
export { QtyInputKeypadModal } from './QtyInputKeypadModal';
export { useBarcodeScanner } from './useBarcodeScanner';
export { useKeypadKeyboard } from './useKeypadKeyboard';
