import path from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** Large, and of use to few: each comes by an `import()` when it is first needed. */
const AT_FIRST_USE = [
  'node_modules/jspdf/',
  'node_modules/libphonenumber-js/',
  'node_modules/lottie-web/',
  'node_modules/node-forge/',
  'src/screens/onboarding/OnboardingScreen',
];

const holds = ({ moduleIds }: { moduleIds: string[] }, part: string) =>
  moduleIds.some((id) => id.replaceAll('\\', '/').includes(part));

/** Fails the build: one static import anywhere brings such a thing into the start, and nothing else would show it. */
const firstUseCheck: Plugin = {
  name: 'first-use-check',
  generateBundle(_options, bundle) {
    const chunks = Object.values(bundle).filter((output) => output.type === 'chunk');
    const atStart = new Set(chunks.filter((chunk) => holds(chunk, 'renderer/main.tsx')));
    for (const { imports } of atStart) {
      for (const chunk of chunks) if (imports.includes(chunk.fileName)) atStart.add(chunk);
    }
    const tooEarly = AT_FIRST_USE.filter((part) => [...atStart].some((chunk) => holds(chunk, part)));
    if (tooEarly.length > 0) this.error(`Loaded at the start, not at first use: ${tooEarly.join(', ')}`);
  },
};

/** The rules of a stylesheet, without its comments. */
function rulesOf(css: string): string[] {
  const rules: string[] = [];
  let [start, depth] = [0, 0];
  const code = css.replace(/\/\*[\s\S]*?\*\//g, '');
  for (const { 0: token, index } of code.matchAll(/"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|[{};]/g)) {
    if (token === '{') depth++;
    else if (token === '}') depth--;
    if (depth > 0 || !'};'.includes(token)) continue;
    rules.push(code.slice(start, index + 1).trim());
    start = index + 1;
  }
  return rules;
}

/**
 * A stylesheet that composes a class of another file gets a copy of that whole file. A copy that comes late, or with a
 * screen that is loaded at first use, would win over what screens change about the shared widgets.
 */
const sharedRulesOnce: Plugin = {
  name: 'shared-rules-once',
  generateBundle(_options, bundle) {
    const sheets = Object.values(bundle).filter((output) => output.type === 'asset' && /\.css$/.test(output.fileName));
    const isLate = ({ fileName }: { fileName: string }) => Number(!/\bmain-/.test(fileName));
    const seen = new Set<string>();
    for (const sheet of sheets.sort((a, b) => isLate(a) - isLate(b))) {
      if (sheet.type !== 'asset') continue;
      const rules = rulesOf(String(sheet.source)).filter((rule) => !seen.has(rule) && seen.add(rule));
      sheet.source = rules.join('\n');
    }
  },
};

// `scripts/pageBuild.ts` runs this. No setting of a terminal is built in: the shell writes those into the document.
export default defineConfig(({ mode }) => ({
  root: 'renderer',
  base: './',
  envDir: false,
  publicDir: false,
  plugins: [react(), firstUseCheck, sharedRulesOnce],
  resolve: {
    tsconfigPaths: true,
    alias: { 'page-entry': path.resolve(process.env.PAGE_ENTRY ?? 'renderer/main.tsx') },
  },
  worker: { format: 'es' },
  build: {
    target: 'chrome123',
    emptyOutDir: true,
    // The page is read from the local disk, and the stacks in a terminal's log are worth more than the bytes.
    minify: false,
    sourcemap: mode === 'development',
    reportCompressedSize: false,
    chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
    // The PDF library loads these on demand, for HTML and SVG, which no invoice holds.
    rolldownOptions: { external: ['canvg', 'dompurify', 'html2canvas'] },
    modulePreload: { polyfill: false },
  },
}));
