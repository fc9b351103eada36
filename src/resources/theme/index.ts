export { type ColorScheme, previewColorScheme, useColorScheme, useThemeColors } from './colorScheme';
export { DARK_COLORS, LIGHT_COLORS, type ThemeColors, tintColors } from './colors';
export * from './kitchenColors';
export { shadowStyles } from './shadows';
export { themeProperties } from './themeProperties';
export { FONT_WEIGHTS, type TextStyle, typography } from './typography';
export { useIsLandscape } from './useIsLandscape';
export { useMediaQuery } from './useMediaQuery';
export { useWindowMeasure } from './useWindowMeasure';
