import { useSyncExternalStore } from 'react';
import { DARK_COLORS, LIGHT_COLORS, type ThemeColors } from './colors';
import { useMediaQuery } from './useMediaQuery';

type ColorScheme = 'light' | 'dark';

let previewed: ColorScheme | undefined;
const listeners = new Set<() => void>();

function onPreviewChange(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** For the gallery: shows the page in one scheme whatever the system says, until it is reloaded. */
export function previewColorScheme(scheme: ColorScheme): void {
  previewed = scheme;
  document.documentElement.style.colorScheme = scheme;
  for (const listener of listeners) listener();
}

export function useColorScheme(): ColorScheme {
  const system = useMediaQuery('(prefers-color-scheme: dark)') ? 'dark' : 'light';
  return useSyncExternalStore(onPreviewChange, () => previewed) ?? system;
}

/** For colours that are computed or handed on as values. Stylesheets read `var(--primary-blue)` and so on. */
export function useThemeColors(): ThemeColors {
  return useColorScheme() === 'dark' ? DARK_COLORS : LIGHT_COLORS;
}
