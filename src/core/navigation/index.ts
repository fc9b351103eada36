export type { GatewayReturn, RouteDefinition, RouteName, RouteParams } from './routes';
export { Stack } from './Stack';
export { type Tab, Tabs } from './Tabs';
