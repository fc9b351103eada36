import { createNavigatorFactory } from '@react-navigation/core';
import type { RouteDefinition } from './routes';

// The library reads a navigator's routes from `Screen` elements, and hands that component out only through a factory.
const { Screen } = createNavigatorFactory(() => null)();

export type ScreenOptions = Pick<RouteDefinition, 'header' | 'staysLive'>;

export function screenElements(routes: readonly RouteDefinition<string>[]) {
  return routes.map(({ name, component, header, staysLive }) => (
    <Screen key={name} name={name} component={component} options={{ header, staysLive }} />
  ));
}
