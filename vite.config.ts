import path from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

// `scripts/pageBuild.ts` runs this. No setting of a terminal is built in: the shell writes those into the document.
export default defineConfig(({ mode }) => ({
  root: 'renderer',
  base: './',
  envDir: false,
  publicDir: false,
  plugins: [react()],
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
