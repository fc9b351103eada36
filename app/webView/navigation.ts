/*
 * Drives the main frame of one browser page with protocol commands and turns the page's events
 * into web view events. The events pass through one promise chain, so a state that takes time to
 * read is not overtaken by a later event. A new main-frame document that the application did not
 * ask for is held until it answers, using the request id that came with the question. A flag, set
 * before each command and cleared by the request or navigation that follows, tells the two cases
 * apart.
 */
import { randomUUID } from 'node:crypto';
import type { NavigationState, WebViewEvent } from '@/core/desktop/webView/protocol';
import { askPatiently } from '../browser/askPatiently';
import type { Browser } from '../browser/browser';
import { type DocumentJudge, holdDocuments } from '../browser/holdDocuments';
import { isWebAddress } from '../session';
import { toLoadError } from './loadErrors';

export interface ViewNavigation {
  load(url: string): void;
  reload(): void;
  go(step: 1 | -1): Promise<void>;
  answer(requestId: string, allowed: boolean): void;
}

/** A foreign address must not show this machine's files or the browser's own pages. */
const LOADABLE = /^(https?:|data:|about:blank$)/i;

const HISTORY_LIMIT_MS = 500;

/** Steers the view's main frame and reports what becomes of it, in the order in which it happens. */
export async function followNavigation(
  { page, pageId }: Browser,
  report: (event: WebViewEvent) => void,
): Promise<ViewNavigation> {
  // An entry goes when its answer arrives, so a second answer with the same id does nothing.
  const verdicts = new Map<string, (allowed: boolean) => void>();
  let reported = Promise.resolve();
  let currentUrl = '';
  let mainRequest = { requestId: '', url: '' };
  /** The next request is the application's doing, and needs no permission. */
  let isSteered = false;

  const readHistory = async () => {
    const { entries, currentIndex } = await askPatiently(page, 'Page.getNavigationHistory', HISTORY_LIMIT_MS);
    // The empty page that the browser started on is no place to go back to.
    const start = entries[0]?.url === 'about:blank' ? 1 : 0;
    // With the entries blank, A and B and a currentIndex of 2, this gives A and B with index 1. On
    // the blank page alone the index is -1, and neither direction is offered.
    return { entries: entries.slice(start), index: currentIndex - start };
  };
  const readState = async (loading: boolean): Promise<NavigationState> => {
    // Taken before the wait, because currentUrl may change while the history is being read.
    const url = currentUrl;
    const { entries, index } = await readHistory().catch(() => ({ entries: [], index: 0 }));
    return {
      url,
      title: entries[index]?.title ?? '',
      loading,
      canGoBack: index > 0,
      canGoForward: index + 1 < entries.length,
    };
  };
  const reportInOrder = (event: WebViewEvent | Promise<WebViewEvent>) => {
    // A rejected promise would silence all later events, so what is passed in must not reject.
    // That is why readState catches a failed history and reports an empty title instead.
    reported = reported.then(() => event).then(report);
  };
  const reportState = (type: 'loadStarted' | 'loadStopped' | 'navigated') =>
    reportInOrder(readState(type === 'loadStarted').then((state) => ({ type, state })));
  const reportArrival = (frameId: string, url: string) => {
    if (frameId !== pageId) return;
    currentUrl = url;
    reportState('navigated');
  };
  const askPermission = (url: string, decide: (allowed: boolean) => void) => {
    const requestId = randomUUID();
    verdicts.set(requestId, decide);
    reportInOrder({ type: 'navigationRequested', requestId, url });
  };
  const steer = (method: string, params?: object) => {
    isSteered = true;
    page.tell(method, params);
  };
  const judge: DocumentJudge = ({ frameId, request, redirectedRequestId }, decide) => {
    // Frames inside the page and redirects of an earlier request go on without a question.
    if (frameId !== pageId || redirectedRequestId) return decide(true);
    if (isSteered) decide(true);
    else askPermission(request.url + (request.urlFragment ?? ''), decide);
    // One command covers one request; the next main-frame document needs permission again.
    isSteered = false;
  };

  page.on('Page.frameStartedLoading', ({ frameId }) => frameId === pageId && reportState('loadStarted'));
  page.on('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId === pageId) reportState('loadStopped');
  });
  page.on('Page.domContentEventFired', () => reportInOrder({ type: 'documentReady' }));
  page.on('Page.frameNavigated', ({ frame }) => {
    // A navigation may finish without a request to judge, such as a jump within the document. If
    // the flag stayed set, the next link would pass unasked.
    if (frame.id === pageId) isSteered = false;
    // A frame with an unreachableUrl shows an error page, so currentUrl keeps the last address
    // that was reached.
    if (!frame.unreachableUrl) reportArrival(frame.id, frame.url + (frame.urlFragment ?? ''));
  });
  page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
    if (frameId === pageId) isSteered = false;
    reportArrival(frameId, url);
  });
  page.on('Network.requestWillBeSent', ({ requestId, frameId, type, request }) => {
    // The failure event carries no address, so it is kept here and matched by request id.
    if (frameId === pageId && type === 'Document') mainRequest = { requestId, url: request.url };
  });
  page.on('Network.loadingFailed', ({ requestId, errorText }) => {
    if (requestId === mainRequest.requestId)
      reportInOrder({ type: 'loadFailed', error: toLoadError(mainRequest.url, errorText) });
  });
  // A link into a wallet application makes no request that could be held.
  page.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
    if (frameId !== pageId || disposition !== 'currentTab' || isWebAddress(url)) return;
    // Nothing is held in this case: permission needs no action, and a refusal has to stop the
    // page.
    askPermission(url, (allowed) => allowed || page.tell('Page.stopLoading'));
  });
  await Promise.all([page.send('Network.enable'), holdDocuments(page, judge)]);

  return {
    load(url) {
      if (URL.canParse(url) && LOADABLE.test(url)) return steer('Page.navigate', { url });
      const error = toLoadError(url, URL.canParse(url) ? 'ERR_DISALLOWED_URL_SCHEME' : 'ERR_INVALID_URL');
      reportInOrder({ type: 'loadFailed', error });
    },
    reload: () => steer('Page.reload'),
    async go(step) {
      const { entries, index } = await readHistory();
      const entry = entries[index + step];
      // At index 0 a step of -1 finds no entry, and the call does nothing.
      if (entry) steer('Page.navigateToHistoryEntry', { entryId: entry.id });
    },
    answer(requestId, allowed) {
      verdicts.get(requestId)?.(allowed);
      verdicts.delete(requestId);
    },
  };
}
