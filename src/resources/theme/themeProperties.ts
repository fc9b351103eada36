/*
 * Builds the style sheet text that turns the theme's tables into custom properties on the root
 * element. Scheme colours go through byScheme, which pairs the light and dark value in one
 * light-dark() call, while kitchen values are written once for both schemes. Font families and
 * text styles meet by name: both pass through kebab, so a style's var() finds the family declared
 * here.
 */
import { DARK_COLORS, LIGHT_COLORS, tintColors } from './colors';
import * as KITCHEN from './kitchenColors';
import { FONT_WEIGHTS, typography } from './typography';

const SEMI_BOLD = 600;

/**
 * A hyphen goes in only where a small letter meets a capital: "primaryBlue" gives "primary-blue",
 * "Lexend-SemiBold" gives "lexend-semi-bold".
 */
const kebab = (name: string) => name.replace(/([a-z])([A-Z])/g, '$1-$2').toLowerCase();

/**
 * The names come from the light table alone, so a name found only in the dark one would be
 * dropped.
 */
function byScheme(prefix: string, light: Record<string, string>, dark: Record<string, string>): string[] {
  return Object.keys(light).map((name) => `--${prefix}${kebab(name)}: light-dark(${light[name]}, ${dark[name]});`);
}

/**
 * The colour tables and text styles as custom properties: `--primary-blue`, `--tint-danger`, `--kds-board-red`,
 * `--lexend-bold` (a family with its fallbacks) and `--font-heading-one` (a whole `font` value).
 */
export function themeProperties(): string {
  const families = Object.entries(FONT_WEIGHTS).map(([family, weight]) => {
    // From 600 up, the bold Chinese family is tried before the system fonts. Lexend-SemiBold gets
    // it, Lexend-Medium at 500 does not.
    const fallback = weight >= SEMI_BOLD ? 'var(--chinese-bold), var(--system-fonts)' : 'var(--system-fonts)';
    return `--${kebab(family)}: "${family}", ${fallback};`;
  });
  const fonts = Object.entries(typography).map(
    ([name, { fontFamily, fontSize }]) => `--font-${kebab(name)}: ${fontSize}px/1.35 var(--${kebab(fontFamily)});`,
  );
  const colors = [
    ...byScheme('', LIGHT_COLORS, DARK_COLORS),
    ...byScheme('tint-', tintColors(false), tintColors(true)),
  ];
  // Takes in every export of the kitchen module, the font included, so a new constant there
  // becomes a property with no change here.
  const kitchen = Object.entries(KITCHEN).map(
    ([name, value]) => `--${name.toLowerCase().replaceAll('_', '-')}: ${value};`,
  );
  return `:root {\n${[...colors, ...kitchen, ...families, ...fonts].join('\n')}\n}`;
}
