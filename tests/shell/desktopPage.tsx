// Runs in the page in place of the application, and lays the desktop services open to the tests.
import { createRef, type RefObject } from 'react';
import { createRoot } from 'react-dom/client';
import * as desktop from '@/core/desktop';
import { DesktopWebView } from '@/core/desktop/webView/DesktopWebView';
import '@/resources/texts';

interface DesktopPage {
  desktop: typeof desktop;
  webView: RefObject<desktop.DesktopWebViewHandle | null>;
  /** What the web view's callbacks were told, in order. */
  reports: string[];
  /** Without props, takes the view away. Addresses that hold "forbidden" are refused. */
  showWebView(props?: desktop.DesktopWebViewProps): void;
}

declare global {
  var testPage: DesktopPage;
}

const root = createRoot(document.getElementById('root')!);
const webView = createRef<desktop.DesktopWebViewHandle>();
const reports: string[] = [];

function showWebView(props?: desktop.DesktopWebViewProps) {
  root.render(
    props && (
      <div style={{ position: 'fixed', left: 100, top: 50, width: 600, height: 400 }}>
        <DesktopWebView
          ref={webView}
          onLoadStart={() => reports.push('start')}
          onLoad={() => reports.push('load')}
          onLoadEnd={({ nativeEvent }) => reports.push(`end ${nativeEvent.title}`)}
          onNavigationStateChange={({ url, canGoBack }) => reports.push(`at ${url}${canGoBack ? ' <' : ''}`)}
          onError={({ nativeEvent }) => reports.push(`error ${nativeEvent.code} ${nativeEvent.description}`)}
          onShouldStartLoadWithRequest={({ url }) => {
            reports.push(`ask ${url}`);
            return url.includes('forbidden') ? false : undefined;
          }}
          {...props}
        />
      </div>
    ),
  );
}

globalThis.testPage = { desktop, webView, reports, showWebView };
