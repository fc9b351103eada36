// Runs before anything is installed and on whatever Node there is, so it is plain JavaScript that an old one can read.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';

const IN_USE = 'node_modules';
/** New packages are put together in `dist/packages-<process>`, so that two starts at once do not meet. */
const WORKSHOP = /^packages-(\d+)$/;
/** Written last: a folder that has it is complete. */
const STAMP = '.installed-from';
/** Lies beside packages of before that are done with, where Windows does not let them be removed yet. */
const TRIED = 'tried';
/** How Windows refuses a folder in which a virus scanner is reading, or another Kelvora is running. */
const HELD_CODES = ['EPERM', 'EBUSY', 'EACCES'];
const HELD_LIMIT_MS = 3000;
/** An error of the registry's own tells that there is a connection. */
const REGISTRY_ERROR = /\bE[45]\d\d\b/;
const ANSWER_LIMIT_MS = 10_000;
/** A line may also fall silent later. What has come by then stays in npm's cache, so the next start gets further. */
const INSTALL_LIMIT_MS = 5 * 60_000;

function refuseOldNode() {
  const { engines } = JSON.parse(fs.readFileSync('package.json', 'utf8'));
  const [major, minor] = engines.node.match(/\d+/g).map(Number);
  const [ownMajor, ownMinor] = process.versions.node.split('.').map(Number);
  if (ownMajor > major || (ownMajor === major && ownMinor >= minor)) return;
  console.error(`Kelvora needs Node ${major}.${minor} or newer, and this is Node ${process.versions.node}.`);
  console.error('Install a newer one from https://nodejs.org, and start again.');
  process.exit(1);
}

/**
 * Stamps of the packages that the program runs on, and of those with the developers' tools.
 * Kelvora itself stands in the lock file too, and its own version number is no reason to install.
 */
function wantedStamps() {
  const { packages } = JSON.parse(fs.readFileSync('package-lock.json', 'utf8'));
  const entries = Object.entries(packages).filter(([name]) => name);
  const hash = (some) => createHash('sha256').update(JSON.stringify(some)).digest('hex');
  return { program: hash(entries.filter(([, { dev }]) => !dev)), tools: hash(entries) };
}

function hasStamp(packages, wanted) {
  const file = path.join(packages, STAMP);
  return fs.existsSync(file) && fs.readFileSync(file, 'utf8').includes(wanted);
}

function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
}

function workshops() {
  const names = fs.existsSync('dist') ? fs.readdirSync('dist').filter((name) => WORKSHOP.test(name)) : [];
  return names.map((name) => ({ folder: path.join('dist', name), isLeft: !isRunning(Number(WORKSHOP.exec(name)[1])) }));
}

/** Packages that were being tried out when an earlier start was cut off may be broken. They are tried out once more. */
function undoUntried() {
  for (const { folder, isLeft } of workshops()) {
    const before = path.join(folder, 'before');
    if (!isLeft || !fs.existsSync(before) || fs.existsSync(path.join(folder, TRIED))) continue;
    if (fs.existsSync(IN_USE)) rename(IN_USE, path.join(folder, IN_USE));
    rename(before, IN_USE);
  }
}

/** Packages that an earlier start had ready when it was cut off, or could not put in place. Clears away all others. */
function findFinished(wanted) {
  let finished;
  for (const { folder, isLeft } of workshops()) {
    if (hasStamp(path.join(folder, IN_USE), wanted)) finished = folder;
    else if (isLeft) discard(folder);
  }
  return finished;
}

/** npm itself tries for minutes on a line that is dead, or takes the connection and says nothing. */
function isConnected(npm) {
  const { status, stderr } = npm('ping --fetch-retries=0', { timeout: ANSWER_LIMIT_MS });
  return status === 0 || REGISTRY_ERROR.test(stderr);
}

function install({ isForDevelopers, canDoWithout }) {
  const workshop = path.join('dist', `packages-${process.pid}`);
  fs.mkdirSync(workshop, { recursive: true });
  for (const file of ['package.json', 'package-lock.json', '.npmrc']) {
    if (fs.existsSync(file)) fs.copyFileSync(file, path.join(workshop, file));
  }
  // A time limit ends the shell. With `exec` that is npm itself, which is deaf to any gentler signal.
  const npm = (command, options) =>
    spawnSync(`${process.platform === 'win32' ? '' : 'exec '}npm ${command}`, {
      cwd: workshop,
      shell: true,
      killSignal: 'SIGKILL',
      encoding: 'utf8',
      ...options,
    });
  const ci = `ci --${isForDevelopers ? 'include' : 'omit'}=dev`;

  const isOffline = !isConnected(npm);
  if (!isOffline) console.error('Installing the packages that Kelvora needs. This takes a minute or two.');
  // Its cache may hold them all, but takes up to a minute to unpack, and to find that one is missing.
  // Standard output belongs to the command that follows: some print JSON there.
  const isInstalled = isOffline
    ? !canDoWithout && npm(`${ci} --offline`, { stdio: 'ignore' }).status === 0
    : npm(`${ci} --loglevel=error`, {
        stdio: ['ignore', process.stderr, process.stderr],
        timeout: canDoWithout ? INSTALL_LIMIT_MS : undefined,
      }).status === 0;
  if (!isInstalled) {
    discard(workshop);
    throw new Error(
      isOffline
        ? 'Kelvora needs packages, and there is no connection to the internet.'
        : 'The packages could not be installed.',
    );
  }
  // After a power cut, a file that never reached the disk would be empty. Windows has no such command.
  spawnSync('sync');
  const { program, tools } = wantedStamps();
  fs.writeFileSync(path.join(workshop, IN_USE, STAMP), isForDevelopers ? `${program} ${tools}` : program);
  return workshop;
}

function rename(from, to) {
  const limit = Date.now() + HELD_LIMIT_MS;
  for (;;) {
    try {
      return fs.renameSync(from, to);
    } catch (error) {
      if (!HELD_CODES.includes(error.code) || Date.now() > limit) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100);
    }
  }
}

function discard(folder) {
  try {
    fs.rmSync(folder, { recursive: true, force: true });
  } catch {
    // Something in it is in use. The next installation clears it away.
  }
}

/** For a folder that cannot be renamed, such as one on a disk of its own. */
function replaceContents(packages) {
  fs.mkdirSync(IN_USE, { recursive: true });
  for (const name of [STAMP, ...fs.readdirSync(IN_USE)]) {
    fs.rmSync(path.join(IN_USE, name), { recursive: true, force: true });
  }
  const isNoStamp = (file) => path.basename(file) !== STAMP;
  fs.cpSync(packages, IN_USE, { recursive: true, verbatimSymlinks: true, filter: isNoStamp });
  fs.copyFileSync(path.join(packages, STAMP), path.join(IN_USE, STAMP));
}

/** Wherever this is cut off, the next start finds the finished packages and goes on. */
function putInPlace(workshop, tryOut) {
  const [packages, before] = [path.join(workshop, IN_USE), path.join(workshop, 'before')];
  const takeBack = () => fs.existsSync(before) && rename(before, IN_USE);
  try {
    if (fs.existsSync(IN_USE)) rename(IN_USE, before);
    rename(packages, IN_USE);
  } catch (error) {
    takeBack();
    // On Windows, what cannot be renamed is in use. What is not there any more, another start has put in place.
    if (process.platform === 'win32' || error.code === 'ENOENT') throw error;
    replaceContents(packages);
  }
  // On a full disk npm leaves files empty, and reports success.
  if (!tryOut()) {
    rename(IN_USE, packages);
    takeBack();
    discard(workshop);
    throw new Error('Kelvora cannot be built with the packages that were installed. Is the disk full?');
  }
  fs.writeFileSync(path.join(workshop, TRIED), '');
  discard(workshop);
}

/**
 * Whether the packages are those that the sources need. If they cannot be had, says why, and leaves the old ones.
 * Who can do without them is not kept waiting while there is no connection. They stay only if `tryOut` succeeds.
 */
export function preparePackages({ isForDevelopers = false, canDoWithout = false, tryOut = () => true }) {
  refuseOldNode();
  const wanted = wantedStamps()[isForDevelopers ? 'tools' : 'program'];
  try {
    undoUntried();
    if (hasStamp(IN_USE, wanted)) return true;
    const workshop = findFinished(wanted) || install({ isForDevelopers, canDoWithout });
    // Another start may have been faster, and be running on them.
    if (hasStamp(IN_USE, wanted)) discard(workshop);
    else putInPlace(workshop, tryOut);
  } catch (error) {
    console.error(error.message);
  }
  return hasStamp(IN_USE, wanted);
}
