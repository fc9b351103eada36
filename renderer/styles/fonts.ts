import SUBSETS from '@fontsource/lexend/unicode.json';
import { FONT_WEIGHTS, typography } from '@/resources/theme';

const FOLDER = '../../node_modules/@fontsource/lexend/files';
const FILES = import.meta.glob<string>('../../node_modules/@fontsource/lexend/files/*.woff2', {
  eager: true,
  exhaustive: true,
  query: '?url',
  import: 'default',
});

/** Lexend has no Chinese, and bold is never synthesised, so bold texts borrow a bold face of the system by name. */
const CHINESE_BOLD = {
  'Hans-Bold': ['Microsoft YaHei Bold', 'PingFangSC-Semibold', 'Noto Sans CJK SC Bold'],
  'Hant-Bold': ['Microsoft JhengHei Bold', 'PingFangTC-Semibold', 'Noto Sans CJK TC Bold'],
};
const CHINESE_RANGE = 'U+2E80-9FFF,U+F900-FAFF,U+FF00-FFEF';

/** Declares the faces. Those of the text styles load under the splash; any other when a text first needs it. */
export function installFonts(): void {
  for (const [family, weight] of Object.entries(FONT_WEIGHTS)) {
    for (const [subset, unicodeRange] of Object.entries(SUBSETS)) {
      const url = FILES[`${FOLDER}/lexend-${subset}-${weight}-normal.woff2`];
      document.fonts.add(new FontFace(family, `url("${url}")`, { unicodeRange }));
    }
  }
  for (const [family, names] of Object.entries(CHINESE_BOLD)) {
    const source = names.map((name) => `local("${name}")`).join(', ');
    document.fonts.add(new FontFace(family, source, { unicodeRange: CHINESE_RANGE }));
  }
  for (const { fontFamily } of Object.values(typography)) void document.fonts.load(`1em "${fontFamily}"`);
}
