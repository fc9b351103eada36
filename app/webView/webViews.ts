/*
 * Gives each web view a browser of its own, steers it by commands and sends what happens in it to
 * `host.emit`. Opening registers the listeners first, then prepares the page, follows its
 * navigation and only then loads the address. The listeners and the returned view share two flags,
 * one for closing and one for presses. The service keeps promises of views, so a command or a
 * close that comes during an opening waits for it.
 */
import type { Emit } from '@/core/desktop/shellInterface';
import type { ViewSize, WebViewCommand, WebViewEvent, WebViewOptions } from '@/core/desktop/webView/protocol';
import { type Browser, type BrowserSource, startBrowser } from '../browser/browser';
import type { PageService } from '../services/service';
import { isWebAddress } from '../session';
import { toLoadError } from './loadErrors';
import { followNavigation, type ViewNavigation } from './navigation';

interface WebViewHost {
  source: BrowserSource;
  emit: Emit;
  openInBrowser(address: string): Promise<void>;
}

interface WebView {
  obey(command: WebViewCommand): void | Promise<void>;
  close(): Promise<void>;
}

const INPUT_METHODS = {
  mouse: 'Input.dispatchMouseEvent',
  touch: 'Input.dispatchTouchEvent',
  key: 'Input.dispatchKeyEvent',
  text: 'Input.insertText',
};

const isPress = (command: WebViewCommand) =>
  command.type === 'input' &&
  'type' in command.input &&
  ['mousePressed', 'touchStart', 'keyDown'].includes(command.input.type);

/** The list of a `select` is a window of its own and in no painted frame, unless the page draws it itself. */
const DRAW_SELECT_LISTS = `{
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(
    'select:not([multiple], [size]), ::picker(select) { appearance: base-select !important } ::picker-icon { float: right }',
  );
  document.adoptedStyleSheets = [sheet];
}`;

function resize({ page }: Browser, { width, height, scale }: ViewSize): Promise<unknown> {
  return page.send('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor: scale, mobile: false });
}

function obey(browser: Browser, navigation: ViewNavigation, command: WebViewCommand): void | Promise<void> {
  const { page } = browser;
  switch (command.type) {
    case 'load':
      return navigation.load(command.url);
    case 'reload':
      return navigation.reload();
    case 'goBack':
      return navigation.go(-1);
    case 'goForward':
      return navigation.go(1);
    case 'stopLoading':
      return page.tell('Page.stopLoading');
    case 'run':
      return page.tell('Runtime.evaluate', { expression: command.script, silent: true });
    case 'resize':
      return resize(browser, command.size).then(() => {});
    case 'input': {
      // `device` only picks the protocol method and is no parameter of it: a `touch` goes out as
      // `Input.dispatchTouchEvent` with the remaining fields.
      const { device, ...params } = command.input;
      return page.tell(INPUT_METHODS[device], params);
    }
    case 'answerNavigation':
      return navigation.answer(command.requestId, command.allowed);
    case 'answerDialog':
      return page.tell('Page.handleJavaScriptDialog', { accept: command.accepted });
  }
}

async function prepare(browser: Browser, { userAgent, size }: WebViewOptions): Promise<void> {
  const { root, page } = browser;
  // A headless browser calls itself `HeadlessChrome`, which becomes `Chrome` here. This agent
  // serves when the options give none or an empty one.
  const ownAgent = (await root.ask('Browser.getVersion')).userAgent.replace('Headless', '');
  // All of this must be in place before the first address is loaded: the added script runs only in
  // documents created after it.
  await Promise.all([
    root.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
    page.send('Page.enable'),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: DRAW_SELECT_LISTS, worldName: 'shell' }),
    page.send('Emulation.setUserAgentOverride', { userAgent: userAgent || ownAgent }),
    page.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
    resize(browser, size),
  ]);
  // Comes after the size is set, so that the first frame has it.
  await page.send('Page.startScreencast', { format: 'jpeg', quality: 90 });
}

async function openWebView(host: WebViewHost, id: string, options: WebViewOptions): Promise<WebView> {
  const flags = ['--headless', `--force-device-scale-factor=${options.size.scale}`, 'about:blank'];
  const browser = await startBrowser(host.source, flags);
  const { root, page, pageId } = browser;
  let isClosing = false;
  /** Until the first page that follows a press: one press must not open twenty. */
  let isPressed = false;
  // Silent once closing has begun, because `browser.ended` also settles after a wanted close and
  // would be reported as a failed load.
  const report = (event: WebViewEvent) => isClosing || host.emit('web-view', id, event);
  const reportLoss = () => report({ type: 'loadFailed', error: toLoadError(options.url, 'ERR_FAILED') });

  root.on('Target.targetCrashed', ({ targetId }) => targetId === pageId && reportLoss());
  void browser.ended.then(reportLoss);
  page.on('Page.screencastFrame', ({ data, sessionId }) => {
    report({ type: 'frame', jpeg: Buffer.from(data, 'base64') });
    // The browser holds back further frames until earlier ones are acknowledged, so without this
    // the picture would stop.
    page.tell('Page.screencastFrameAck', { sessionId });
  });
  page.on('Page.windowOpen', ({ url, userGesture }) => {
    // Three calls of `window.open` after one click open one address: the first accepted one clears
    // the flag. A refused address leaves it set.
    if (!isPressed || !userGesture || !isWebAddress(url)) return;
    isPressed = false;
    host.openInBrowser(url);
  });
  page.on('Page.javascriptDialogOpening', ({ type, message }) => {
    // The page stands still until its dialog is answered. An alert or a confirm waits for the
    // `answerDialog` command; a `prompt` is dismissed at once, and `beforeunload` accepted, so
    // that a page cannot refuse to be left.
    if (type === 'alert' || type === 'confirm') report({ type: 'dialog', message, canCancel: type === 'confirm' });
    else page.tell('Page.handleJavaScriptDialog', { accept: type === 'beforeunload' });
  });
  const close = () => {
    isClosing = true;
    return browser.close();
  };

  try {
    await prepare(browser, options);
    const navigation = await followNavigation(browser, report);
    navigation.load(options.url);
    return {
      obey(command) {
        // A release after a press must not clear the flag, since a click fires only on the
        // release; hence `||=`.
        isPressed ||= isPress(command);
        return obey(browser, navigation, command);
      },
      close,
    };
  } catch (error) {
    // Without this, a failed opening would leave its browser running, with no view through which
    // to close it.
    await close();
    throw error;
  }
}

/**
 * In a frame, payment pages lose their cookies, refuse to show or replace the application. So each view is the
 * top-level page of a headless browser of its own, with an empty profile, and the page paints its frames.
 */
export function createWebViewService(host: WebViewHost): PageService<'web-view'> {
  const views = new Map<string, Promise<WebView>>();
  const close = async (id: string) => {
    // An opening that failed has closed its own browser, so its error is dropped here and only the
    // entry is removed.
    const view = await views.get(id)?.catch(() => undefined);
    await view?.close();
    views.delete(id);
  };
  return {
    calls: {
      async 'web-view:open'(id, options) {
        views.set(id, openWebView(host, id, options));
        await views.get(id);
      },
      'web-view:command': async (id, command) => (await views.get(id))?.obey(command),
      'web-view:close': close,
    },
    dispose: async () => void (await Promise.all([...views.keys()].map(close))),
  };
}
