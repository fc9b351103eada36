export { previewColorScheme, useColorScheme, useThemeColors } from './colorScheme';
export { LIGHT_COLORS } from './colors';
export * from './kitchenColors';
export { themeProperties } from './themeProperties';
export { FONT_WEIGHTS, typography } from './typography';
export { useIsLandscape } from './useIsLandscape';
export { useMediaQuery } from './useMediaQuery';
export { useWindowMeasure } from './useWindowMeasure';
