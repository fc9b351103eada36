/*
 * Switches the order tab between the table plan and the item screen according to the store's
 * state. `dueScreen` derives the right screen from the open bill and the quick service setting,
 * and the wrapper around both screens navigates whenever the one in front isn't the one due.
 * Opening or leaving a bill is therefore enough to change screens.
 */
import { useIsFocused, useNavigation, useRoute } from '@react-navigation/core';
import { type ReactNode, useLayoutEffect, useState } from 'react';
import { type RouteDefinition, Tabs } from '@/core/navigation';
import { type RootState, useAppSelector } from '@/core/store';
import { PinRequest } from '../auth/operator/PinRequest';
import { TableScreenBody } from '../tables/TableScreen';
import { TillLock } from '../till/TillLock';
import { ItemScreenBody } from './ItemScreen';
import { QuickServiceAutoBill } from './QuickServiceAutoBill';

const isQuickService = (state: RootState) => state.generalSetting.isEnabled_quickServiceMode;
/**
 * Quick service stays on the item screen even between two bills, when no transaction is open.
 */
const dueScreen = (state: RootState) =>
  state.openTrans.transactionId || isQuickService(state) ? 'ItemScreen' : 'TableScreen';

/** Nobody navigates between the two screens: opening or leaving a bill does. */
function FollowingOpenBill({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  const { name } = useRoute();
  const isFocused = useIsFocused();
  const due = useAppSelector(dueScreen);
  // Both screens can be mounted at once, so just the focused one may navigate. It stops by itself,
  // as the screen it leads to bears the name that is due.
  useLayoutEffect(() => {
    if (isFocused && due !== name) navigation.navigate(due);
  }, [isFocused, due, name, navigation]);
  return children;
}

function TableScreen() {
  return (
    <FollowingOpenBill>
      <TableScreenBody />
    </FollowingOpenBill>
  );
}

function ItemScreen() {
  return (
    <FollowingOpenBill>
      <ItemScreenBody />
    </FollowingOpenBill>
  );
}

/**
 * These names must match the results of `dueScreen`, which are compared with the route name and
 * passed to `navigate`.
 */
export const ORDER_ROUTES: RouteDefinition[] = [
  { name: 'TableScreen', component: TableScreen },
  { name: 'ItemScreen', component: ItemScreen },
];

const noTabBar = () => null;

export function OrderTab() {
  // State keeps the screen that was due at the first render; later changes are left to
  // `FollowingOpenBill`.
  const [firstScreen] = useState(useAppSelector(dueScreen));
  const keepsBillOpen = useAppSelector(isQuickService);
  return (
    <>
      <TillLock>
        <Tabs
          routes={ORDER_ROUTES}
          initialRouteName={firstScreen}
          preloadedRouteName="ItemScreen"
          keepsLayout
          backBehavior="none"
          tabBar={noTabBar}
          isAnimated={false}
        />
        {keepsBillOpen && <QuickServiceAutoBill />}
      </TillLock>
      <PinRequest />
    </>
  );
}
