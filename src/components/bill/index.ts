export { CartListHeader, CartListItem, EmptyCartView } from './CartListItem';
export { DiscountAmountKeypadModal } from './DiscountAmountKeypadModal';
export { DiscountOptions } from './DiscountOptions';
export { type LineText, LineTextTicket } from './LineTextTicket';
export { OpenBillList } from './OpenBillList';
export { OrderInfoLegend } from './OrderDetailsModal';
export { OrderedItemsList } from './OrderedItemsList';
export { OrderHeading } from './OrderHeading';
export { totalTexts } from './totalTexts';
