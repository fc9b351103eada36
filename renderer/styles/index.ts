/*
 * Adds the theme's properties after the sheets already adopted, then declares the fonts.
 */
import { themeProperties } from '@/resources/theme';
import { installFonts } from './fonts';
import './tokens.css';
import './global.css';

const theme = new CSSStyleSheet();
theme.replaceSync(themeProperties());
document.adoptedStyleSheets = [...document.adoptedStyleSheets, theme];

installFonts();
