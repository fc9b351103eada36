/**
 * These types are the messages between the local side and a foreign page shown remotely: commands
 * go towards the page, events come back. In each union `type` or `device` tells the members apart,
 * so a `switch` or comparison narrows to the right fields. Two events expect an answer by command:
 * `navigationRequested` and `dialog`.
 */
export interface NavigationState {
  url: string;
  title: string;
  loading: boolean;
  canGoBack: boolean;
  canGoForward: boolean;
}

export interface LoadError {
  url: string;
  /**
   * `openRemoteView` also fills this in itself when the call to open the view fails.
   */
  code: number;
  description: string;
}

/** In CSS pixels; `scale` is the number of device pixels to one of them. */
export interface ViewSize {
  /**
   * `sizeOf` keeps width and height at 1 or more, even for a canvas without layout.
   */
  width: number;
  height: number;
  scale: number;
}

export interface WebViewOptions {
  url: string;
  userAgent?: string;
  size: ViewSize;
}

/** Input in the form of the browser's debugging protocol. */
export type WebViewInput =
  | {
      device: 'mouse';
      type: 'mousePressed' | 'mouseReleased' | 'mouseMoved' | 'mouseWheel';
      /**
       * Counted from the top left corner of the surface, not of the window.
       */
      x: number;
      y: number;
      modifiers: number;
      button?: string;
      buttons?: number;
      clickCount?: number;
      /**
       * The deltas come with 'mouseWheel', which in turn has no button, buttons or click count.
       */
      deltaX?: number;
      deltaY?: number;
    }
  | {
      device: 'touch';
      type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel';
      touchPoints: { id: number; x: number; y: number }[];
    }
  | {
      device: 'key';
      type: 'keyDown' | 'keyUp';
      key: string;
      code: string;
      windowsVirtualKeyCode: number;
      modifiers: number;
      /**
       * Set on a 'keyDown' that types something; '\r' for Enter.
       */
      text?: string;
    }
  | { device: 'text'; text: string };

/**
 * `answerNavigation` repeats the `requestId` of its request, while `answerDialog` has no id to
 * name a dialog by.
 */
export type WebViewCommand =
  | { type: 'load'; url: string }
  | { type: 'reload' | 'goBack' | 'goForward' | 'stopLoading' }
  | { type: 'run'; script: string }
  | { type: 'resize'; size: ViewSize }
  | { type: 'input'; input: WebViewInput }
  | { type: 'answerNavigation'; requestId: string; allowed: boolean }
  | { type: 'answerDialog'; accepted: boolean };

export type WebViewEvent =
  | { type: 'frame'; jpeg: Uint8Array<ArrayBuffer> }
  | { type: 'loadStarted' | 'loadStopped' | 'navigated'; state: NavigationState }
  | { type: 'documentReady' }
  /** The navigation waits for its `answerNavigation`. */
  | { type: 'navigationRequested'; requestId: string; url: string }
  /** The foreign page waits for its `answerDialog`. */
  | { type: 'dialog'; message: string; canCancel: boolean }
  | { type: 'loadFailed'; error: LoadError };
