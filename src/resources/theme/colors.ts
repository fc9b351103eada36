/** Every value is "#" and six hex digits, so a translucent variant is the value with a two-digit alpha appended. */
export const LIGHT_COLORS = {
  primaryFont: '#444444',
  primaryBackground: '#F0F0F0',
  secondaryBackground: '#FFFFFF',
  primaryBlue: '#383d90',
  secondaryBlue: '#95baff',
  tertiaryBlue: '#e9edfe',
  error: '#BA3030',
  success: '#49A84F',
  darkFont: '#444444',
  disabledColor: '#C1C1C1',
  hiddenColor: '#F0F0F0',
  warningOrange: '#E58534',
};

export type ThemeColors = Readonly<typeof LIGHT_COLORS>;

export const DARK_COLORS: ThemeColors = {
  ...LIGHT_COLORS,
  primaryFont: '#FFFFFF',
  primaryBackground: '#151515',
  secondaryBackground: '#303030',
  primaryBlue: '#4194ee',
  secondaryBlue: '#98c6ff',
  tertiaryBlue: '#1E2A4A',
};

/** Translucent fills behind small buttons; `danger` is for the destructive ones. */
export function tintColors(dark: boolean): { neutral: string; danger: string } {
  return dark
    ? { neutral: 'rgba(255,255,255,0.10)', danger: 'rgba(186,48,48,0.22)' }
    : { neutral: 'rgba(18,18,23,0.06)', danger: 'rgba(186,48,48,0.10)' };
}
