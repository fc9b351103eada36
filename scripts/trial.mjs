/*
 * Bundles the trial into dist with its packages left external, then runs it.
 */
import { build } from 'esbuild';

await build({
  entryPoints: ['scripts/trial.ts'],
  outdir: 'dist',
  bundle: true,
  format: 'esm',
  platform: 'node',
  packages: 'external',
});
await import('../dist/trial.js');
