export { Amount } from './Amount';
export { AmountRow } from './AmountRow';
