import type { CommonActions, NavigationAction, NavigationState, ParamListBase, Router } from '@react-navigation/core';
import { useInsertionEffect, useRef } from 'react';
import type { RouteDefinition } from './routes';

type Routes = readonly RouteDefinition<string>[];

interface Destination {
  name: string;
  params?: object;
}

/** The first step from a navigator with these routes; the further steps travel in its parameters. */
function firstStepTo(destination: Destination, routes: Routes): Destination | undefined {
  if (routes.some(({ name }) => name === destination.name)) return destination;
  for (const route of routes) {
    const next = firstStepTo(destination, route.routes ?? []);
    // `initial: false` keeps a stack's first screen underneath, so that there is a way back.
    if (next) return { name: route.name, params: { screen: next.name, params: next.params, initial: false } };
  }
  return undefined;
}

function isNavigate(action: NavigationAction): action is Extract<CommonActions.Action, { type: 'NAVIGATE' }> {
  return action.type === 'NAVIGATE';
}

/**
 * Makes `navigate` find a screen in any navigator below, and return to a screen that is already on a stack:
 * a terminal runs for weeks, and its stacks must not grow with every tap on a menu.
 */
export function useFindingScreensByName(routes: Routes) {
  // A navigator makes its router once, and its routes change with a sign-in or the device's mode.
  const latest = useRef(routes);
  useInsertionEffect(() => {
    latest.current = routes;
  });
  return <State extends NavigationState<ParamListBase>, Action extends NavigationAction>(
    router: Router<State, Action>,
  ): Partial<Router<State, Action>> => ({
    getStateForAction(state, action, options) {
      if (!isNavigate(action)) return router.getStateForAction(state, action, options);
      const step = firstStepTo(action.payload, latest.current);
      if (!step) return null;
      const payload = { ...action.payload, ...step, pop: action.payload.pop ?? true };
      return router.getStateForAction(state, { ...action, payload }, options);
    },
  });
}
