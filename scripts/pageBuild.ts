import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { PROJECT_FOLDER } from '@app/dataFolder';
import { renameFile } from '@app/durableFiles';
import { takeLock } from '@app/platform/lock';
import { prepareInvoiceFonts } from './invoiceFonts';

export interface PageBuild {
  /** A script to run after the prelude in place of the application, relative to the project or absolute. */
  entry?: string;
  /** Keeps the code behind `import.meta.env.DEV`, and React's checks. */
  development?: boolean;
}

const APPLICATION = 'renderer/main.tsx';
const SOURCE_FILES = ['package.json', 'package-lock.json', 'tsconfig.json', 'vite.config.ts'];
const SOURCE_FOLDERS = ['app/build', 'renderer', 'src'];
const SOURCE_FOLDERS_OF_OTHER_ENTRIES = ['scripts', 'standins', 'tests'];
/** A program that was started before the sources changed still loads from its build. */
const KEEP_OUTDATED_MS = 60 * 60 * 1000;
const DRAFT = '.draft';

const inProject = (...names: string[]) => path.resolve(PROJECT_FOLDER, ...names);
const digest = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 12);

function fingerprintOf(entry: string): string {
  const folders = [...SOURCE_FOLDERS, ...(entry === APPLICATION ? [] : SOURCE_FOLDERS_OF_OTHER_ENTRIES)];
  const files = folders
    .filter((folder) => fs.existsSync(inProject(folder)))
    .flatMap((folder) =>
      fs.readdirSync(inProject(folder), { recursive: true, encoding: 'utf8' }).map((name) => path.join(folder, name)),
    )
    .filter((file) => !/\.test\.tsx?$/.test(file));
  const stamps = [entry, ...SOURCE_FILES, ...files].map((file) => {
    const facts = fs.statSync(inProject(file));
    return facts.isFile() ? `${file} ${facts.size} ${facts.mtimeMs}` : '';
  });
  return digest(stamps.join('\n'));
}

/** In a process of its own, because Vite goes by NODE_ENV, which the test runner has set. */
async function runVite(entry: string, mode: string, folder: string): Promise<void> {
  const args = [inProject('node_modules/vite/bin/vite.js'), 'build', '--mode', mode, '--outDir', folder];
  const env = { ...process.env, NODE_ENV: mode, PAGE_ENTRY: entry };
  await promisify(execFile)(process.execPath, args, { cwd: PROJECT_FOLDER, env });
}

/** Last used first. */
function listBuilds(builds: string) {
  return fs
    .readdirSync(builds)
    .map((name) => ({ folder: path.join(builds, name), usedAt: fs.statSync(path.join(builds, name)).mtimeMs }))
    .sort((a, b) => b.usedAt - a.usedAt);
}

async function removeOutdated(builds: string): Promise<void> {
  for (const { folder, usedAt } of listBuilds(builds).slice(2)) {
    if (Date.now() - usedAt > KEEP_OUTDATED_MS) await fs.promises.rm(folder, { recursive: true, force: true });
  }
}

const modeOf = ({ development }: PageBuild) => (development ? 'development' : 'production');

/** The folder of the application as it ran last, for a start that cannot build it. */
export function findLastBuild(options: PageBuild): string {
  const last = listBuilds(inProject('dist', modeOf(options))).find(({ folder }) => !folder.endsWith(DRAFT));
  if (!last) throw new Error('There is no earlier version to start.');
  return last.folder;
}

/** The folder of an up-to-date build. It is made once, however many processes ask for it at the same time. */
export async function buildPage({ entry = APPLICATION, ...options }: PageBuild = {}): Promise<string> {
  const mode = modeOf(options);
  const builds = inProject('dist', entry === APPLICATION ? mode : `${mode}-${digest(entry)}`);
  const folder = path.join(builds, fingerprintOf(entry));

  await prepareInvoiceFonts();
  while (!fs.existsSync(folder)) {
    // One lock for all entries: Vite refuses to run twice at a time in one project.
    const lock = await takeLock(inProject('dist'));
    if (!lock) {
      await sleep(100);
      continue;
    }
    try {
      if (fs.existsSync(folder)) break;
      await runVite(entry, mode, folder + DRAFT);
      renameFile(folder + DRAFT, folder);
      await removeOutdated(builds);
    } finally {
      lock.release();
    }
  }
  fs.utimesSync(folder, new Date(), new Date());
  return folder;
}
