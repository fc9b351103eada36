/*
 * Runs the program from its data folder to its closed window: it opens the browser window, waits
 * for the stored key, then serves the page and links it to the services. The window comes first
 * because the desktop functions, the links and the shutdown all depend on it. A failure to open it
 * is logged and passed on to the caller, while a failed capture is only logged. Once the window
 * has closed, the links are closed before the page server.
 */
import fs from 'node:fs/promises';
import os from 'node:os';
import path from 'node:path';
import type { BrowserSource } from './browser/browser';
import { removeLeftProfiles } from './browser/profile';
import { createDatabaseFiles } from './databaseFiles';
import { prepareDataFolder } from './dataFolder';
import { createLog, describeError, type Log } from './log';
import { findBrowser, NO_BROWSER } from './platform/browserLocation';
import { systemKeyStore } from './platform/keyStore';
import type { Lock } from './platform/lock';
import { joinSystemNetwork } from './platform/network';
import { openAddressCommand, revealFileCommand } from './platform/opening';
import { chooseSavePath } from './platform/saveDialog';
import { currentSystem, hasDisplay, launch } from './platform/system';
import { createSecretBox, loadStoredKey } from './secretBox';
import { createLinks } from './server/links';
import { startPageServer } from './server/server';
import { readMachineFacts } from './services/machine';
import type { Desktop } from './session';
import type { Settings } from './settings';
import { createWebViewService } from './webView/webViews';
import { type AppWindow, openAppWindow } from './window/appWindow';

const NO_DISPLAY = 'There is no display for the window. Start from a desktop, or set KELVORA_HEADLESS=1.';

function createDesktop(window: AppWindow, source: BrowserSource): Desktop {
  const dialogs = new AbortController();
  // One signal serves all save dialogs of this window, and it is aborted once the window has
  // closed.
  void window.closed.then(() => dialogs.abort());
  const openInBrowser = async (address: string) => launch(openAddressCommand(process.platform, address));
  return {
    reload: window.keeper.reloadInFreshProcess,
    toggleDeveloperTools: window.toggleDeveloperTools,
    pathOfFile: window.pathOfFile,
    chooseSavePath: (name, filters) =>
      chooseSavePath({ folder: path.join(os.homedir(), 'Downloads'), name, filters }, dialogs.signal),
    reveal: (file) => launch(revealFileCommand(process.platform, file)),
    openInBrowser,
    createWebViews: (emit) => createWebViewService({ source, emit, openInBrowser }),
  };
}

async function captureAndClose(window: AppWindow, file: string, log: Log): Promise<void> {
  try {
    await fs.writeFile(file, await window.capturePng());
    log('info', 'captured', file);
  } catch (error) {
    log('error', 'capture failed', String(error));
  }
  // This runs after a failed capture too, so a run that was started for a picture ends either way.
  await window.close();
}

async function openWindow(source: BrowserSource, settings: Settings, log: Log): Promise<AppWindow> {
  if (!source.program) throw new Error(NO_BROWSER);
  if (!settings.headless && !hasDisplay(currentSystem())) throw new Error(NO_DISPLAY);
  // Both steps run at the same time, and a failure of either one makes the start fail.
  const [, window] = await Promise.all([
    removeLeftProfiles(source.profilesFolder),
    openAppWindow(source, settings, log),
  ]);
  return window;
}

/**
 * The program, from its first log line until its window is closed. The caller holds the data folder's lock. The
 * browser, by far the slowest part of a start, is started before the call returns.
 */
export async function runShell(settings: Settings, findBuild: () => Promise<string>, lock: Lock): Promise<void> {
  const paths = prepareDataFolder(settings.dataFolder, !settings.isDevelopment);
  const log = createLog(paths.logs);
  log('info', 'start', paths.version, 'node', process.versions.node, `${process.platform}/${process.arch}`);
  // With a handler in place, Node logs the exception here and keeps running instead of ending the
  // process.
  process.on('uncaughtException', (error) => log('error', 'main', describeError(error)));

  // The empty string stands for no browser found. It makes openWindow reject with NO_BROWSER,
  // which is then logged where the window is awaited.
  const program = settings.browser ?? findBrowser() ?? '';
  const source = { program, profilesFolder: path.join(paths.userData, 'browser') };
  // Not awaited yet, so that the network and key steps below go on while the browser starts.
  const opening = openWindow(source, settings, log);
  joinSystemNetwork(currentSystem(), (error) => log('warning', 'network', describeError(error)));
  const loadingKey = settings.useKeyStore ? loadStoredKey(paths.userData, systemKeyStore) : null;
  const window = await opening.catch((error) => {
    log('error', 'main', describeError(error));
    throw error;
  });
  // "disconnect": the process that started this one with a channel, such as a test, is gone.
  for (const event of ['SIGINT', 'SIGTERM', 'SIGHUP', 'disconnect']) process.on(event, window.close);
  lock.onKnock(window.bringToFront);

  // A locked key store waits for its password, and the window may be closed meanwhile.
  const storedKey = await Promise.race([loadingKey, window.closed]);
  // Undefined means that the window closed before the key came, and nothing more is started. Null,
  // for a key store that is switched off, wins the race at once and goes on.
  if (storedKey === undefined) return;
  const host = {
    paths,
    log,
    databaseFiles: createDatabaseFiles(paths.realm),
    secretBox: createSecretBox(paths.userData, storedKey),
    desktop: createDesktop(window, source),
  };
  const links = createLinks(host, window.keeper);
  const server = await startPageServer({
    findBuild,
    log,
    readFacts: () => ({ paths, config: settings.config, machine: readMachineFacts(settings.totalMemory) }),
    onLink: links.accept,
  });

  await window.show(server);
  const { capture } = settings;
  // With a delayMs of 15000 the picture is taken 15 seconds after show has resolved, not after the
  // start. The timer alone does not keep the process alive.
  if (capture) setTimeout(() => captureAndClose(window, capture.file, log), capture.delayMs).unref();

  await window.closed;
  await links.close();
  server.close();
}
