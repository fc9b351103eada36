/*
 * Chooses which screens can be reached at all. The frame state, worked out from the store, picks
 * one of four fixed route sets, and the stack gets that set alone. Signing in, finishing the first
 * sync or becoming a kitchen screen therefore needs no navigation call here: the store changes and
 * the stack is given other routes.
 */
import { BaseNavigationContainer } from '@react-navigation/core';
import { type RouteDefinition, Stack } from '@/core/navigation';
import { useAppSelector } from '@/core/store';
import { AuthScreen } from '@/screens/auth/AuthScreen';
import { CheckoutHeader } from '@/screens/checkout/CheckoutHeader';
import { CheckoutScreen } from '@/screens/checkout/CheckoutScreen';
import { SplitHeader } from '@/screens/checkout/split/SplitHeader';
import { SplitScreen } from '@/screens/checkout/split/SplitScreen';
import { PaymentGatewayScreen } from '@/screens/gateway/PaymentGatewayScreen';
import { KdsBoardScreen } from '@/screens/kds/board/KdsBoardScreen';
import { KdsStationSettingsScreen } from '@/screens/kds/station/KdsStationSettingsScreen';
import { LazyOnboardingScreen } from '@/screens/onboarding/LazyOnboardingScreen';
import { InitialFullSyncScreen } from '@/screens/sync/InitialFullSyncScreen';
import { BottomTabNavigator, TAB_ROUTES } from './BottomTabNavigator';
import { type FrameState, frameStateOf } from './frameState';

/**
 * Kept as a constant like the two below, so that the sets are put together from shared
 * definitions.
 */
const FIRST_SYNC: RouteDefinition = { name: 'InitialFullSyncScreen', component: InitialFullSyncScreen };
/**
 * The same object stands in the sets for the first sync and for selling, so the tabs are one route
 * in both. It lists all the tabs, Till included, even when the tab bar leaves that one out.
 */
const TABS: RouteDefinition = { name: 'BottomTabNavigator', component: BottomTabNavigator, routes: TAB_ROUTES };
/**
 * These lie beside the tabs in the stack and not inside one of them, so a payment screen covers
 * the tab bar. The kitchen set has none of them.
 */
const PAYMENT: RouteDefinition[] = [
  { name: 'CheckoutScreen', component: CheckoutScreen, header: CheckoutHeader },
  { name: 'PaymentGatewayScreen', component: PaymentGatewayScreen },
  { name: 'SplitScreen', component: SplitScreen, header: SplitHeader },
];

/** The first route of each set is where it starts. The first sync is in one set only: it comes and goes with that. */
const ROUTES: Record<FrameState, RouteDefinition[]> = {
  signedOut: [
    { name: 'AuthScreen', component: AuthScreen },
    { name: 'OnboardingScreen', component: LazyOnboardingScreen },
  ],
  firstSync: [FIRST_SYNC, TABS, ...PAYMENT],
  selling: [TABS, ...PAYMENT],
  kitchen: [
    { name: 'KdsBoardScreen', component: KdsBoardScreen, staysLive: true },
    { name: 'KdsStationSettingsScreen', component: KdsStationSettingsScreen, staysLive: true },
  ],
};

/**
 * A component of its own because the stack has to be drawn inside the navigation container. The
 * sets are constants, so the stack gets the same array until the frame state changes.
 */
function RootStackNavigator() {
  return <Stack routes={ROUTES[useAppSelector(frameStateOf)]} />;
}

export function AppNavigationContainer() {
  return (
    <BaseNavigationContainer>
      <RootStackNavigator />
    </BaseNavigationContainer>
  );
}
