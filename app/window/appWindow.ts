import fs from 'node:fs';
import path from 'node:path';
import { APP_NAME } from '@/core/desktop/appInfo';
import { PAGE_PATH } from '@/core/desktop/paths';
import { askPatiently } from '../browser/askPatiently';
import { type Browser, type BrowserSource, isDeveloperTools, startBrowser } from '../browser/browser';
import { holdDocuments } from '../browser/holdDocuments';
import type { TargetInfo } from '../browser/protocol';
import { PROJECT_FOLDER } from '../dataFolder';
import type { Log } from '../log';
import type { PageAccess } from '../server/admission';
import type { Settings } from '../settings';
import { logConsole } from './consoleLog';
import { createPageKeeper, type PageKeeper } from './pageKeeper';

export interface AppWindow {
  /** Leaves the empty page for the application. */
  show(access: PageAccess): Promise<void>;
  keeper: PageKeeper;
  bringToFront(): Promise<void>;
  toggleDeveloperTools(): Promise<void>;
  pathOfFile(globalName: string): Promise<string>;
  capturePng(): Promise<Buffer>;
  close(): Promise<void>;
  closed: Promise<void>;
}

/** The page is built for this version: see `vite.config.ts`. */
const OLDEST_BROWSER = 123;
const CAPTURE_LIMIT_MS = 30_000;
const HISTORY_LIMIT_MS = 2000;

/** A window is called after its address until its page has a title. The blank makes it a text, which can be dark. */
const EMPTY_PAGE = `--app=data:${APP_NAME},%20`;
const NAME_EMPTY_PAGE = `addEventListener('DOMContentLoaded', () => { document.title ||= '${APP_NAME}'; });`;

function flagsOf({ headless, openDebuggingPort }: Settings): string[] {
  return [
    EMPTY_PAGE,
    `--class=${APP_NAME}`,
    '--window-size=1366,900',
    headless ? '--headless' : '--start-maximized',
    ...(openDebuggingPort ? ['--remote-debugging-port=0'] : []),
  ];
}

/** Cancels every navigation of the window to another document. `onEscape` is for those that ask nobody. */
async function lockNavigation({ page, pageId }: Browser, pageUrl: string, onEscape: () => void): Promise<void> {
  const isOwnPage = (url: string) => url.replace(/[?#].*/s, '') === pageUrl;
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id === pageId && /^(about|blob):/.test(frame.url)) onEscape();
  });
  await Promise.all([
    page.send('Page.enable'),
    holdDocuments(page, ({ frameId, request }, decide) => decide(frameId !== pageId || isOwnPage(request.url))),
  ]);
}

/** With no history there is nowhere to swipe back to. An answered navigation may not have made its entry yet. */
function forgetHistoryAtEachLoad({ page }: Browser): void {
  page.on('Page.domContentEventFired', () => {
    askPatiently(page, 'Page.resetNavigationHistory', HISTORY_LIMIT_MS).catch(() => {});
  });
}

async function setWindowState({ root, pageId }: Browser, choose: (state: string) => string): Promise<void> {
  const { windowId, bounds } = await root.ask('Browser.getWindowForTarget', { targetId: pageId });
  const windowState = choose(bounds.windowState);
  if (windowState !== bounds.windowState)
    await root.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
}

async function findDeveloperTools({ root }: Browser): Promise<TargetInfo | undefined> {
  return (await root.ask('Target.getTargets')).targetInfos.find((target) => isDeveloperTools(target.url));
}

/** A page under the developer tools may stand still for as long as it likes. */
async function whenResponsive(browser: Browser): Promise<void> {
  if (!(await findDeveloperTools(browser))) await browser.page.send('Runtime.evaluate', { expression: '0' });
}

async function refuseOldBrowser(browser: Browser): Promise<void> {
  const { product } = await browser.root.ask('Browser.getVersion');
  if (!(Number(/\/(\d+)/.exec(product)?.[1]) < OLDEST_BROWSER)) return;
  await browser.close();
  throw new Error(
    `${APP_NAME} needs version ${OLDEST_BROWSER} or newer of its browser, and found ${product}. Update it.`,
  );
}

/** Elsewhere the window takes the icon of its page. */
function showDockIcon({ root }: Browser): void {
  const image = fs.readFileSync(path.join(PROJECT_FOLDER, 'app/build/icon-mac.png'), 'base64');
  root.tell('Browser.setDockTile', { image });
}

/** Opens the one window, on an empty page. */
export async function openAppWindow(source: BrowserSource, settings: Settings, log: Log): Promise<AppWindow> {
  const browser = await startBrowser(source, flagsOf(settings));
  await refuseOldBrowser(browser);
  if (process.platform === 'darwin') showDockIcon(browser);
  forgetHistoryAtEachLoad(browser);
  const { root, page, pageId } = browser;
  page.tell('Page.enable');
  page.tell('Page.addScriptToEvaluateOnNewDocument', { source: NAME_EMPTY_PAGE });
  let url = '';
  let navigated: Promise<unknown> = Promise.resolve();

  const keeper = createPageKeeper(
    {
      load() {
        navigated = page.send('Page.navigate', { url }).catch(() => {});
      },
      end: () => page.tell('Page.crash'),
      poke: () => void whenResponsive(browser).then(keeper.pageSpoke, () => {}),
    },
    log,
    settings.reloadPauseMs,
  );
  root.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
    if (targetId === pageId) keeper.processEnded({ reason: status, exitCode: errorCode });
  });
  root.on('Target.targetDestroyed', ({ targetId }) => targetId === pageId && keeper.stop());

  return {
    keeper,
    async show({ origin, cookie }) {
      url = origin + PAGE_PATH;
      root.tell('Browser.grantPermissions', {
        origin,
        permissions: ['notifications', 'clipboardSanitizedWrite', 'wakeLockScreen'],
      });
      await Promise.all([
        // Cookies know no ports. The path keeps this one from other servers on this machine that the page talks to.
        page.send('Network.setCookie', { ...cookie, url, path: PAGE_PATH, httpOnly: true, sameSite: 'Strict' }),
        root.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
        lockNavigation(browser, url, keeper.reloadInFreshProcess),
        logConsole(page, log),
      ]).catch(async (error) => {
        // Closing the window this early is no failure.
        if (await root.send('Target.getTargetInfo', { targetId: pageId }).catch(() => false)) throw error;
      });
      keeper.load();
      if (!settings.headless) await setWindowState(browser, () => 'maximized').catch(() => {});
    },
    async bringToFront() {
      await setWindowState(browser, (state) => (state === 'minimized' ? 'normal' : state));
      await root.send('Target.activateTarget', { targetId: pageId });
    },
    async toggleDeveloperTools() {
      const tools = await findDeveloperTools(browser);
      await root.send(tools ? 'Target.closeTarget' : 'Target.openDevTools', { targetId: tools?.targetId ?? pageId });
    },
    async pathOfFile(globalName) {
      const { result } = await page.ask('Runtime.evaluate', {
        expression: `globalThis[${JSON.stringify(globalName)}]`,
      });
      try {
        return (await page.ask('DOM.getFileInfo', { objectId: result.objectId })).path;
      } finally {
        page.tell('Runtime.releaseObject', { objectId: result.objectId });
      }
    },
    async capturePng() {
      // At a first start the page may still be waiting for its build.
      await navigated;
      return Buffer.from((await askPatiently(page, 'Page.captureScreenshot', CAPTURE_LIMIT_MS)).data, 'base64');
    },
    close() {
      keeper.stop();
      return browser.close();
    },
    closed: browser.ended.then(keeper.stop),
  };
}
