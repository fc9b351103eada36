export { Spinner } from './Spinner';
export { StatusDot } from './StatusDot';
