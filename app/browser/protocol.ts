/** As much of the browser's debugging protocol as the shell reads. */

export interface TargetInfo {
  targetId: string;
  type: string;
  url: string;
}

/**
 * An object comes without `value` unless it was asked for by value, so a reader must cope with
 * each field being absent.
 */
export interface RemoteObject {
  value?: unknown;
  description?: string;
  objectId?: string;
  preview?: { properties: { name: string; value?: string }[] };
}

/**
 * The methods that `ask` accepts, with their answers. Nothing checks the shapes at run time: the
 * pipe passes on the parsed JSON as it came.
 */
export interface Results {
  'Browser.getVersion': { product: string; userAgent: string };
  'Browser.getWindowForTarget': { windowId: number; bounds: { windowState: string } };
  'DOM.getFileInfo': { path: string };
  'Page.captureScreenshot': { data: string };
  'Page.getNavigationHistory': { currentIndex: number; entries: { id: number; url: string; title: string }[] };
  'Page.resetNavigationHistory': unknown;
  'Runtime.evaluate': { result: RemoteObject };
  'Target.attachToTarget': { sessionId: string };
  'Target.getTargets': { targetInfos: TargetInfo[] };
}

/**
 * Listing an event here does not switch it on. `holdDocuments` and `onlyPage` add their listener
 * first and then send the command that starts the events, so that none is missed.
 */
export interface Events {
  'Fetch.requestPaused': {
    /**
     * The request stays paused until a command to continue or to fail it names this id.
     */
    requestId: string;
    frameId: string;
    /**
     * The fragment comes apart from the address: for /menu#top, `url` ends in /menu and
     * `urlFragment` is '#top'.
     */
    request: { url: string; urlFragment?: string };
    redirectedRequestId?: string;
  };
  'Log.entryAdded': { entry: { level: string; text: string; url?: string; lineNumber?: number } };
  'Network.loadingFailed': { requestId: string; errorText: string };
  'Network.requestWillBeSent': { requestId: string; frameId?: string; type?: string; request: { url: string } };
  'Page.domContentEventFired': unknown;
  'Page.frameNavigated': { frame: { id: string; url: string; urlFragment?: string; unreachableUrl?: string } };
  'Page.frameRequestedNavigation': { frameId: string; url: string; disposition: string };
  'Page.frameStartedLoading': { frameId: string };
  'Page.frameStoppedLoading': { frameId: string };
  'Page.javascriptDialogOpening': { type: 'alert' | 'confirm' | 'prompt' | 'beforeunload'; message: string };
  'Page.navigatedWithinDocument': { frameId: string; url: string };
  'Page.screencastFrame': { data: string; sessionId: number };
  'Page.windowOpen': { url: string; userGesture: boolean };
  'Runtime.consoleAPICalled': {
    type: string;
    args: RemoteObject[];
    stackTrace?: { callFrames: { url: string; lineNumber: number }[] };
  };
  'Target.targetCrashed': { targetId: string; status: string; errorCode: number };
  'Target.targetCreated': { targetInfo: TargetInfo };
  'Target.targetDestroyed': { targetId: string };
}

/** The browser as a whole, or one of its pages. */
export interface Debuggee {
  /**
   * Rejects when the browser answers with an error or has ended. `params` is not checked against
   * the method.
   */
  ask<Method extends keyof Results>(method: Method, params?: object): Promise<Results[Method]>;
  send(method: string, params?: object): Promise<unknown>;
  /** For a command whose failure means only that its subject is gone. */
  tell(method: string, params?: object): void;
  /**
   * There is no way to take a listener off again, so add each one only once per page.
   */
  on<Name extends keyof Events>(name: Name, listener: (params: Events[Name]) => void): void;
}
