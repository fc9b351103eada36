export { startDruvexLink } from './operations/druvexLink';
export { startGrabFoodBridge } from './operations/grabFoodBridge';
export { startWebhooks } from './operations/webhookSender';
