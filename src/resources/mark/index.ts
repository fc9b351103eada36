export { LogoMark, LogoMarkDark, LogoMarkLight, ReceiptPreviewMark } from './LogoMark';
