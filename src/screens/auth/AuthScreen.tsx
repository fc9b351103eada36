import { isOutletSignedIn, useAppSelector } from '@/core/store';
import { OperatorLoginScreen } from './operator/OperatorLoginScreen';
import { OutletAuthScreen } from './outlet/OutletAuthScreen';

/** The way in: first the outlet's account, then the operator. */
export function AuthScreen() {
  const hasAccount = useAppSelector(({ outletAuth }) => isOutletSignedIn(outletAuth));
  return hasAccount ? <OperatorLoginScreen /> : <OutletAuthScreen />;
}
