import { NavigationContext } from '@react-navigation/core';
import { use, useCallback, useSyncExternalStore } from 'react';
import { stopAll } from '@/core/stopAll';

/** Like `useIsFocused`, but true outside any screen instead of throwing. */
export function useIsScreenInFront(): boolean {
  const navigation = use(NavigationContext);
  const subscribe = useCallback(
    (onChange: () => void) =>
      navigation
        ? stopAll(navigation.addListener('focus', onChange), navigation.addListener('blur', onChange))
        : () => {},
    [navigation],
  );
  return useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true);
}
