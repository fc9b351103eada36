/** `renderer/main.tsx`, or the script that a test or a benchmark runs in its place: see `vite.config.ts`. */
declare module 'page-entry' {}
