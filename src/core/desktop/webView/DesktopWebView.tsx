/*
 * Shows a foreign page through a remote view that works on a canvas and a text field. Effects open
 * the view, point it at a new address and close it. Its events come back through one handler,
 * which either keeps a dialog question in state or calls the matching property. Commands go the
 * other way, from the parent's handle, the dialog and `report`, all through the same ref.
 */
import { type CSSProperties, type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import styles from './DesktopWebView.module.css';
import type { LoadError, NavigationState, WebViewCommand, WebViewEvent } from './protocol';
import { openRemoteView, type RemoteView } from './remoteView';

export interface DesktopWebViewHandle {
  reload(): void;
  goBack(): void;
  goForward(): void;
  stopLoading(): void;
  injectScript(script: string): void;
  requestFocus(): void;
  /** Does nothing: the foreign page and the application exchange no messages. */
  postMessage(message: string): void;
  /** Does nothing: every view begins with an empty cache. */
  clearCache(): void;
}

export interface DesktopWebViewProps {
  ref?: Ref<DesktopWebViewHandle>;
  source?: { uri?: string; html?: string };
  /**
   * A change closes the view and opens a new one at the current address.
   */
  userAgent?: string;
  style?: CSSProperties;
  /** Runs in the page each time its document is ready. */
  injectedScript?: string;
  onLoadStart?(event: { nativeEvent: NavigationState }): void;
  onLoad?(event: { nativeEvent: NavigationState }): void;
  onLoadEnd?(event: { nativeEvent: NavigationState }): void;
  /** Asked when the page itself starts a navigation. Exactly `false` stops it. */
  onShouldStartLoadWithRequest?(request: { url: string; navigationType: 'other'; isTopFrame: true }): unknown;
  onNavigationStateChange?(state: NavigationState): void;
  onError?(event: { nativeEvent: LoadError }): void;
}

type Question = Extract<WebViewEvent, { type: 'dialog' }>;

/**
 * A load that fails with this code is not passed to `onError`.
 */
const ABORTED = -3;

/**
 * A non-empty `uri` wins over `html`. The markup is percent-encoded because a bare "#" would end
 * the data address: "<b>#1</b>" becomes "%3Cb%3E%231%3C%2Fb%3E". An empty or missing source gives
 * a blank page.
 */
function addressOf({ uri, html }: DesktopWebViewProps['source'] = {}): string {
  return uri || (html ? `data:text/html;charset=utf-8,${encodeURIComponent(html)}` : 'about:blank');
}

/**
 * Translates one event of the view into the parent's callbacks. Two kinds also send something
 * back: a ready document gets the injected script, and a requested navigation gets its answer.
 */
function report(event: WebViewEvent, props: DesktopWebViewProps, command: (next: WebViewCommand) => void): void {
  if (event.type === 'loadStarted') props.onLoadStart?.({ nativeEvent: event.state });
  else if (event.type === 'navigated') props.onNavigationStateChange?.(event.state);
  else if (event.type === 'loadStopped') {
    props.onLoad?.({ nativeEvent: event.state });
    props.onLoadEnd?.({ nativeEvent: event.state });
  } else if (event.type === 'documentReady' && props.injectedScript) {
    command({ type: 'run', script: props.injectedScript });
  } else if (event.type === 'loadFailed' && event.error.code !== ABORTED) {
    props.onError?.({ nativeEvent: event.error });
  } else if (event.type === 'navigationRequested') {
    // Stays undefined when there is no handler or when it throws, and undefined allows the
    // navigation.
    let verdict: unknown;
    try {
      verdict = props.onShouldStartLoadWithRequest?.({ url: event.url, navigationType: 'other', isTopFrame: true });
    } finally {
      // Sent from `finally`, so that the request is answered even when the handler throws. The
      // comparison is strict: null, 0 or a promise, even one that resolves to false, lets the page
      // go on.
      command({ type: 'answerNavigation', requestId: event.requestId, allowed: verdict !== false });
    }
  }
}

/** The foreign page's `alert` or `confirm`. The browser's own would stop the application's timers while it is open. */
function PageDialog({ question, onAnswer }: { question: Question; onAnswer(accepted: boolean): void }) {
  const { t } = useTranslation();
  return (
    <div className={styles.dialogBackdrop}>
      <div className={styles.dialog} role="alertdialog" aria-label={question.message}>
        {question.message}
        <div className={styles.answers}>
          {question.canCancel && (
            <button type="button" onClick={() => onAnswer(false)}>
              {t('actions.cancel')}
            </button>
          )}
          <button type="button" onClick={() => onAnswer(true)}>
            {t('actions.confirm')}
          </button>
        </div>
      </div>
    </div>
  );
}

/** A foreign web page, such as a gateway's payment page, inside the window. It fills its parent. */
export function DesktopWebView(props: DesktopWebViewProps) {
  const { ref, source, userAgent, style } = props;
  const url = addressOf(source);
  const canvas = useRef<HTMLCanvasElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const view = useRef<RemoteView>(null);
  // Holds one question at a time; a further dialog event replaces it.
  const [question, setQuestion] = useState<Question>();
  // Before the view is opened and after it is closed the ref is null, and commands are dropped
  // silently.
  const command = (next: WebViewCommand) => view.current?.command(next);

  // Reads the latest address without making it a dependency of the opening effect. Otherwise each
  // new address would close the view and open another instead of calling `show`.
  const currentUrl = useEffectEvent(() => url);
  // The view keeps this handler for its whole life, yet each event meets the properties of the
  // latest render.
  const onEvent = useEffectEvent((event: WebViewEvent) =>
    event.type === 'dialog' ? setQuestion(event) : report(event, props, command),
  );
  useEffect(() => {
    if (!canvas.current || !field.current) return;
    view.current = openRemoteView({
      canvas: canvas.current,
      field: field.current,
      url: currentUrl(),
      userAgent,
      onEvent,
    });
    return () => {
      view.current?.close();
      view.current = null;
    };
  }, [userAgent]);
  // Must stand after the opening effect: effects run in order, so the view exists by now. When
  // only `userAgent` changes this does not run, and the new view gets its address from
  // `currentUrl`.
  useEffect(() => view.current?.show(url), [url]);

  // Without a dependency list the handle is rebuilt at each render. Its commands look up the ref
  // when called, so they reach a view that was opened later too.
  useImperativeHandle(ref, () => ({
    reload: () => command({ type: 'reload' }),
    goBack: () => command({ type: 'goBack' }),
    goForward: () => command({ type: 'goForward' }),
    stopLoading: () => command({ type: 'stopLoading' }),
    injectScript: (script) => command({ type: 'run', script }),
    // Keyboard focus belongs to the text field, not the canvas. `preventScroll` keeps the
    // application's layout from jumping to it.
    requestFocus: () => field.current?.focus({ preventScroll: true }),
    postMessage() {},
    clearCache() {},
  }));

  // Takes the dialog away at once, then tells the view. An `alert`, which has no cancel button,
  // can only send true.
  const answer = (accepted: boolean) => {
    setQuestion(undefined);
    command({ type: 'answerDialog', accepted });
  };
  return (
    <div className={styles.view} style={style}>
      <canvas ref={canvas} className={styles.canvas} />
      <textarea ref={field} className={styles.field} tabIndex={-1} autoCapitalize="off" />
      {question && <PageDialog question={question} onAnswer={answer} />}
    </div>
  );
}
