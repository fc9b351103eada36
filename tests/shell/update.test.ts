/*
 * Runs a copy of the launcher in a throwaway project against a local npm registry whose line can
 * be good, cut or silent, and tells from the output which release ran. An update is played by
 * rewriting the project's sources and manifests, and a start gives back the trimmed output and
 * error text. The steps of the long test share one folder, so each of them builds on the packages
 * and builds that the steps before it left, and their order matters.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { promisify } from 'node:util';
import { PROJECT_FOLDER } from '@app/dataFolder';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished } from 'vitest';

const run = promisify(execFile);

/** A release of the package whose files a full disk has left empty. */
const EMPTIED = 4;

/** A registry with one package, which stands in for the bundler and hands on the real one. */
async function startRegistry(folder: string) {
  // npm strips the top folder of a tarball when it unpacks, so the files have to lie in a folder
  // of their own.
  const source = path.join(folder, 'package');
  fs.mkdirSync(source, { recursive: true });
  const numbers = [1, 2, 3, EMPTIED];
  // Packed ahead, since two starts at once ask for the same file.
  for (const number of numbers) {
    const manifest = { name: 'esbuild', version: `${number}.0.0`, type: 'module', exports: './index.js' };
    fs.writeFileSync(path.join(source, 'package.json'), JSON.stringify(manifest));
    // A good release passes on this repository's esbuild by its absolute address, so it really
    // bundles and differs from the others only in its number. The emptied one installs just as
    // well but exports nothing.
    const content = number === EMPTIED ? '' : `export * from '${import.meta.resolve('esbuild')}';`;
    fs.writeFileSync(path.join(source, 'index.js'), content);
    await run('tar', ['czf', `esbuild-${number}.tgz`, 'package'], { cwd: folder });
  }
  let line: 'good' | 'cut' | 'silent' = 'good';
  const server = http.createServer(({ url = '', socket }, response) => {
    // The request stays open without an answer, so the launcher has to give up by itself. A cut
    // line fails at once instead.
    if (line === 'silent') return;
    if (line === 'cut') return void socket.destroy();
    if (url.endsWith('.tgz')) return void response.end(fs.readFileSync(path.join(folder, path.basename(url))));
    // The address is declared further down, which works because no client knows the port before it
    // is set.
    const versions = numbers.map((number) => {
      const dist = { tarball: `${address}/esbuild-${number}.tgz` };
      return [`${number}.0.0`, { name: 'esbuild', version: `${number}.0.0`, dist }];
    });
    response.setHeader('content-type', 'application/json');
    response.end(
      url === '/-/ping' ? '{}' : JSON.stringify({ name: 'esbuild', versions: Object.fromEntries(versions) }),
    );
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // Requests left hanging by the silent line would keep the server from closing, so their
  // connections are ended too.
  onTestFinished(() => void server.close().closeAllConnections());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    address,
    // The handler reads this state at every request, so a change counts from the next request on
    // and the port stays the same.
    set line(state: typeof line) {
      line = state;
    },
  };
}

/** A project around the real launcher, whose program says which release it is. */
async function createProject() {
  const folder = temporaryFolder();
  const place = (name: string) => path.join(folder, name);
  const registry = await startRegistry(place('registry'));
  fs.mkdirSync(place('scripts'));
  for (const script of ['launch.mjs', 'packages.mjs', 'trial.mjs']) {
    fs.copyFileSync(path.join(PROJECT_FOLDER, 'scripts', script), place(`scripts/${script}`));
  }
  fs.writeFileSync(place('tsconfig.json'), '{}');

  return {
    place,
    registry,
    /** As an update leaves the folder: new sources, which need this version of the package. */
    release(version: string, needs: string, node = '>=20.19') {
      const own = { name: 'kelvora', version, engines: { node }, dependencies: { esbuild: needs } };
      // In a lock file the empty key describes the project itself, the other key the installed
      // package.
      const packages = { '': own, 'node_modules/esbuild': { version: needs } };
      fs.writeFileSync(place('package.json'), JSON.stringify(own));
      fs.writeFileSync(place('package-lock.json'), JSON.stringify({ ...own, lockfileVersion: 3, packages }));
      // The first release knows no options.
      const options = version === '1.0' ? '' : "process.argv.includes('--last-build') ? 'once more' : ''";
      fs.writeFileSync(place('scripts/start.ts'), `console.log('${version}', ${options})`);
      fs.writeFileSync(place('scripts/trial.ts'), '');
    },
    async start() {
      // npm takes settings from such variables. The project's own cache keeps packages that the
      // machine happens to hold from hiding a cut line.
      const env = { ...process.env, npm_config_registry: registry.address, npm_config_cache: place('cache') };
      // When the launcher exits with a failure, the error carries both outputs as well, so a
      // failed start gives the same pair as a good one.
      const { stdout, stderr } = await run(process.execPath, ['scripts/launch.mjs'], { cwd: folder, env }).catch(
        (error) => error,
      );
      return [stdout.trim(), stderr.trim()];
    },
  };
}

it('starts after every update, and without a connection in the version that ran last', async () => {
  const { place, registry, release, start } = await createProject();
  release('1.0', '1.0.0');
  // Nothing is installed and nothing has run yet, so there is no earlier version to fall back on
  // and the output stays empty.
  registry.line = 'cut';
  expect(await start()).toEqual(['', expect.stringMatching(/no connection to the internet.\nPut that right/)]);
  registry.line = 'good';
  expect(await start()).toEqual(['1.0', expect.stringMatching(/^Installing/)]);

  registry.line = 'silent';
  // Version 1.1 needs release 2.0.0, which cannot be fetched, so 1.0 runs again. It prints no
  // "once more", because its source ignores the option.
  release('1.1', '2.0.0');
  const askedAt = Date.now();
  expect(await start()).toEqual(['1.0', expect.stringContaining('version that ran last')]);
  expect(Date.now() - askedAt).toBeLessThan(20_000);

  registry.line = 'cut';
  // The same version now needs 1.0.0, which is still installed, so it starts on a cut line without
  // a word on the error output.
  release('1.1', '1.0.0');
  expect(await start()).toEqual(['1.1', '']);
  release('2.0', '2.0.0');
  expect(await start()).toEqual(['1.1 once more', expect.stringContaining('version that ran last')]);
  registry.line = 'good';
  // Both starts find 2.0.0 missing and install it at the same time, and neither may spoil the
  // other's packages.
  const twoAtOnce = await Promise.all([start(), start()]);
  expect(twoAtOnce.map(([output]) => output)).toEqual(['2.0', '2.0']);
  registry.line = 'cut';

  // Nor does it unpack what npm still has, which takes most of a minute for all packages.
  release('2.1', '1.0.0');
  expect(await start()).toEqual(['2.0 once more', expect.stringContaining('version that ran last')]);
  // Back to the release whose packages are installed, so the next start needs no network.
  release('2.0', '2.0.0');

  // Cut off after the old packages were taken away, and before the new ones took their place.
  fs.mkdirSync(place('dist/packages-1'));
  fs.renameSync(place('node_modules'), place('dist/packages-1/node_modules'));
  expect(await start()).toEqual(['2.0', '']);
  expect(fs.readdirSync(place('dist')).filter((name) => name.startsWith('packages'))).toEqual([]);

  // Packages of before that a virus scanner held when they were to be removed.
  fs.mkdirSync(place('dist/packages-99999999/before'), { recursive: true });
  fs.writeFileSync(place('dist/packages-99999999/tried'), '');
  // A failing trial must not stop this start, whose packages already fit. The script stays like
  // this until the next release writes an empty one.
  fs.writeFileSync(place('scripts/trial.ts'), 'process.exit(1)');
  expect(await start()).toEqual(['2.0', '']);

  registry.line = 'good';
  // The installation succeeds, but the empty package cannot build the new sources, so the last
  // build of 2.0 runs.
  release('2.2', `${EMPTIED}.0.0`);
  expect(await start()).toEqual(['2.0 once more', expect.stringContaining('cannot be built')]);

  // With a Node that is too old there is no falling back: the output is empty although an earlier
  // build exists.
  release('3.0', '3.0.0', '>=99.1');
  expect(await start()).toEqual(['', expect.stringContaining('needs Node 99.1 or newer')]);
});

it.runIf(process.platform === 'linux')('replaces packages that cannot be renamed', async () => {
  const { place, release, start } = await createProject();
  const otherDisk = fs.mkdtempSync('/dev/shm/kelvora-');
  onTestFinished(() => fs.rmSync(otherDisk, { recursive: true }));
  // /dev/shm is a file system of its own, and a rename cannot cross from one file system to
  // another. With dist leading there, packages cannot simply be moved between it and the project
  // folder.
  fs.symlinkSync(otherDisk, place('dist'));
  fs.mkdirSync(place('node_modules/of-before'), { recursive: true });
  release('1.0', '1.0.0');
  expect((await start())[0]).toBe('1.0');
  // The exact list shows that the old folder is gone and was not mixed with the new packages.
  expect(fs.readdirSync(place('node_modules')).sort()).toEqual(['.installed-from', '.package-lock.json', 'esbuild']);
});
