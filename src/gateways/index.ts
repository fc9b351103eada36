export { type ExternalDisplayUpdate, onUpdateExternalDisplay } from './operations/externalDisplay';
export {
  cancelGatewayPayment,
  chargedAttemptOf,
  completeGatewayPayment,
  handleCheckoutRedirect,
  startGatewayPayment,
} from './operations/gatewayPayment';
export { startGateways } from './operations/startGateways';
export type { GatewayAttempt } from './rules/attempt';
export { walletOf } from './rules/billFields';
export { GATEWAYS } from './rules/gateways';
