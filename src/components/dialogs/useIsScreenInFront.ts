import { NavigationContext } from '@react-navigation/core';
import { createContext, use, useCallback, useSyncExternalStore } from 'react';
import { stopAll } from '@/core/stopAll';

/** True beneath a layer that blocks a screen without leaving it, such as the till's lock. */
export const IsCoveredContext = createContext(false);

/** Like `useIsFocused`, but false while covered, and true outside any screen instead of throwing. */
export function useIsScreenInFront(): boolean {
  const navigation = use(NavigationContext);
  const subscribe = useCallback(
    (onChange: () => void) =>
      navigation
        ? stopAll(navigation.addListener('focus', onChange), navigation.addListener('blur', onChange))
        : () => {},
    [navigation],
  );
  const isCovered = use(IsCoveredContext);
  return useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true) && !isCovered;
}
