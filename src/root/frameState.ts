import { isOutletSignedIn, type RootState } from '@/core/store';

export type FrameState = 'signedOut' | 'firstSync' | 'selling' | 'kitchen';

/** Which set of screens the terminal shows. A kitchen screen needs no operator, but it does need its data. */
export function frameStateOf({ outletAuth, userAuth, kds }: RootState): FrameState {
  if (!isOutletSignedIn(outletAuth)) return 'signedOut';
  if (kds.deviceMode === 'kds' && !outletAuth.newLogin) return 'kitchen';
  if (!userAuth.userName || !userAuth.userToken) return 'signedOut';
  return outletAuth.newLogin ? 'firstSync' : 'selling';
}
