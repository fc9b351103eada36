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

// `scripts/pageBuild.ts` runs this. No setting of a terminal is built in: the shell writes those into the document.
export default defineConfig(({ mode }) => ({
  root: 'renderer',
  base: './',
  envDir: false,
  publicDir: false,
  plugins: [react(), firstUseCheck],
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
