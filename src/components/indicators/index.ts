export { Badge } from './Badge';
export { QrCode } from './QrCode';
export { Spinner } from './Spinner';
export { StatusDot } from './StatusDot';
