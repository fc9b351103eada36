import { NavigationContext } from '@react-navigation/core';
import { use, useCallback, useSyncExternalStore } from 'react';

/** Like `useIsFocused`, but true outside any screen instead of throwing. */
export function useIsScreenInFront(): boolean {
  const navigation = use(NavigationContext);
  const subscribe = useCallback(
    (onChange: () => void) => {
      const stops = [navigation?.addListener('focus', onChange), navigation?.addListener('blur', onChange)];
      return () => {
        for (const stop of stops) stop?.();
      };
    },
    [navigation],
  );
  return useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true);
}
