// Runs `start.ts` from a bundle that is kept until its sources change. Compiling them file by file at every start
// would hold the window back by a second. An old Node must be able to read this file, to be told that it is too old.
import { spawnSync } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { preparePackages } from './packages.mjs';

/** As deep in the project as `app/` and `scripts/`, whose files find the project from their own place. */
const FOLDER = 'dist';
const RECORD = path.join(FOLDER, 'start.json');

function stampOf(files) {
  const stamps = files.map((file) => fs.statSync(file, { throwIfNoEntry: false }));
  return stamps.map((facts) => (facts ? `${facts.size} ${facts.mtimeMs}` : 'missing')).join();
}

function readRecord() {
  try {
    return JSON.parse(fs.readFileSync(RECORD, 'utf8'));
  } catch {
    return { sources: [], outputs: [] };
  }
}

/** Another start may be reading the file. */
function replace(file, content) {
  fs.writeFileSync(`${file}.${process.pid}`, content);
  fs.renameSync(`${file}.${process.pid}`, file);
}

async function bundle(oldOutputs) {
  const { build } = await import('esbuild');
  const { metafile, outputFiles } = await build({
    entryPoints: ['scripts/start.ts'],
    outdir: FOLDER,
    chunkNames: 'start-[hash]',
    bundle: true,
    splitting: true,
    format: 'esm',
    platform: 'node',
    packages: 'external',
    metafile: true,
    write: false,
  });
  const sources = ['scripts/launch.mjs', 'tsconfig.json', ...Object.keys(metafile.inputs)];
  const outputs = Object.keys(metafile.outputs);
  fs.mkdirSync(FOLDER, { recursive: true });
  for (const file of outputFiles) replace(file.path, file.contents);
  for (const file of oldOutputs) if (!outputs.includes(file)) await fs.promises.rm(file, { force: true });
  replace(RECORD, JSON.stringify({ sources, outputs, stamp: stampOf([...sources, ...outputs]) }));
}

const hasLastVersion = () => readRecord().outputs.length > 0 && fs.existsSync('node_modules');

/** In a process of its own: what this one has loaded from a package would stay. */
function tryOut() {
  const stdio = ['ignore', process.stderr, process.stderr];
  return spawnSync(process.execPath, ['scripts/trial.mjs'], { stdio }).status === 0;
}

/** Sources that have changed may not run with the packages of before. Their own bundle does. */
function fallBack() {
  if (!hasLastVersion()) {
    console.error('Put that right, and start again.');
    process.exit(1);
  }
  console.error(
    'It starts in the version that ran last. The new one follows as soon as its packages can be installed.',
  );
  // A version that does not know the word would refuse to start.
  const isKnown = readRecord().outputs.some((file) => fs.readFileSync(file, 'utf8').includes('last-build'));
  if (isKnown) process.argv.push('--last-build');
}

async function launch() {
  const isPrepared = preparePackages({ canDoWithout: hasLastVersion(), tryOut });
  const { sources, outputs, stamp } = readRecord();
  if (!isPrepared) fallBack();
  else if (stamp !== stampOf([...sources, ...outputs])) await bundle(outputs);
  await import(pathToFileURL(path.resolve(FOLDER, 'start.js')).href);
}

launch();
