import { CommonActions, type NavigationAction, StackActions, useNavigation, useRoute } from '@react-navigation/core';
import type { RouteName, RouteParams } from '@/core/navigation';
import { useTerminal } from '@/core/terminal';
import { findOpenTillSession, readTillContext } from '@/till/operations/openSession';

/** From outside the till's stack: the screen takes the place of whatever stands there, with its half-done flow. */
export function useShowTillScreen(): (name: RouteName) => void {
  const navigation = useNavigation();
  return (name) => {
    const state = { index: 1, routes: [{ name: 'EmptyTillScreen' }, { name }] };
    // `screen` tells the menu which card to mark while a stack that is only now mounted has reported no state.
    navigation.dispatch(CommonActions.navigate('Till', { state, screen: name }));
  };
}

/** For the till's own screens. None of it changes the tab. */
export function useTillNavigation() {
  const navigation = useNavigation();
  const terminal = useTerminal();
  const { key } = useRoute();

  // A screen lives on while it slides away, and a late answer of its own must not move its successor.
  function dispatch(action: NavigationAction) {
    if (navigation.getState()?.routes.at(-1)?.key === key) navigation.dispatch(action);
  }
  function replace<Name extends RouteName>(name: Name, params?: RouteParams[Name]) {
    dispatch(StackActions.replace(name, params));
  }
  const toMenu = () => dispatch(StackActions.popToTop());

  return {
    replace,
    toMenu,
    back: () => dispatch(StackActions.pop()),
    toSummaryOrMenu() {
      if (findOpenTillSession(terminal.db, readTillContext(terminal))) replace('TillSummaryScreen');
      else toMenu();
    },
  };
}
